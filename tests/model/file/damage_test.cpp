// A damaged file loads or is refused; there is no third way. These tests are worth most under the sanitizers.
// DAMAGE_ROUNDS=5000 asks for that many files of each sort, and so for a cut at every length; --gtest_random_seed=N for
// other damage.

#include "file_fixture.h"

#include "model/contents/contents_look.h"
#include "model/file/outline.h"
#include "platform/files/zip.h"
#include "support/fixtures.h"
#include "support/screen/pictures.h"

#include <random>

namespace {

int Rounds()
{
    return CountFromEnvironment("DAMAGE_ROUNDS", 60);
}

class DamagedFile : public FileFixture {
protected:
    void SetUp() override
    {
        FillWithEverything();
        good = Saved();
    }

    void TearDown() override { EXPECT_EQ(Saved(), good) << "the schematic that was open has suffered"; }

    /// Whatever loads is a whole schematic: it can be shown, saved, and loaded again.
    static bool Loads(ByteSpan file)
    {
        std::unique_ptr<CSynth> loaded;
        try {
            loaded = Loaded(file);
        } catch (const ArchiveError&) {
            EXPECT_EQ(TakeMessages(), StringArray());
            return false;
        }
        loaded->Root().ForEachModule([](CInstCustom& module) {
            Drawn({32, 32}, [&](Graphics& graphics) { module.DrawContents(graphics, {}); });
        });
        EXPECT_EQ(Loaded(SaveModuleFile(loaded->Root(), {}))->Root().CountComponents(),
                  loaded->Root().CountComponents());
        Outline(*loaded);
        TakeMessages();
        return true;
    }

    Bytes Damaged(Bytes file)
    {
        for (int count = 1 + random() % 3; count > 0; --count)
            file[random() % file.size()] ^= random() % 2 ? 1 << random() % 8 : 1 + random() % 255;
        return file;
    }

    Bytes good;
    std::mt19937 random{static_cast<uint32_t>(testing::GTEST_FLAG(random_seed))};
};

} // namespace

TEST_F(DamagedFile, CutShortIsRefused)
{
    for (size_t length = 0; length < good.size(); length += 1 + good.size() / Rounds())
        ASSERT_FALSE(Loads(ByteSpan(good).first(length))) << "cut at " << length << " of " << good.size();
}

TEST_F(DamagedFile, WithFlippedBytesLoadsOrIsRefused)
{
    int loaded = 0;
    for (int round = 0; round < Rounds(); ++round) {
        SCOPED_TRACE(round);
        loaded += Loads(Damaged(good));
    }
    std::printf("%d of %d damaged files of %zu bytes loaded\n", loaded, Rounds(), good.size());
    EXPECT_GT(loaded, 0);
    EXPECT_LT(loaded, Rounds());
}

TEST_F(DamagedFile, ZippedLoadsUnharmedOrIsRefused)
{
    const Bytes zip = ZipOneEntry("schematic.vlm", good);
    const auto expectUnharmed = [&](ByteSpan file) {
        try {
            EXPECT_EQ(Outline(*Loaded(file)), Outline(synth));
        } catch (const ArchiveError&) {
        }
    };
    for (int round = 0; round < Rounds(); ++round) {
        SCOPED_TRACE(round);
        expectUnharmed(Damaged(zip));
        // From the end, where a zip has a few bytes that it can do without.
        expectUnharmed(ByteSpan(zip).first(zip.size() - round % zip.size()));
    }
}
