#include "model/contents/arrangement.h"

#include "support/schematic.h"

namespace {

/// A module's rectangle is 8 by 3, and begins two squares left of its position.
class Arrangement : public SchematicTest {
protected:
    CInst* At(int x, int y) { return &*root.Module({x, y}); }
};

} // namespace

TEST_F(Arrangement, ReadingOrderGoesDownEachColumnAndWraps)
{
    CInst* right = At(30, 2);
    CInst* lower = At(10, 20);
    CInst* upper = At(11, 10);  // nearly above `lower`
    CInst* between = At(14, 2); // too far aside to be of their column
    EXPECT_EQ(SortByPosition(*root, Among::All), (InstList{upper, lower, between, right}));
    EXPECT_EQ(GetNextByPosition(*root, right, Among::All), upper);
    EXPECT_EQ(GetPrevByPosition(*root, upper, Among::All), right);
    EXPECT_EQ(GetNextByPosition(*root, nullptr, Among::All), upper);
    EXPECT_EQ(GetNextByPosition(*root, right, Among::EditBoxes), nullptr);
    EXPECT_EQ(GetExtent(*root), (Point{36, 23}));
}

TEST_F(Arrangement, NeighboursAreThoseThatAGrowingBoxWouldTouch)
{
    CInst* grower = At(10, 10);
    CInst* farther = At(20, 10);
    CInst* corner = At(18, 13);
    CInst* level = At(18, 9);
    CInst* below = At(12, 15);
    At(22, 10); // exactly as far as the distance
    At(19, 20);
    EXPECT_EQ(CollectRightNeighbours(*grower, 4), (InstList{level, corner, farther}));
    EXPECT_EQ(CollectBelowNeighbours(*grower, 4), (InstList{corner, below}));
}
