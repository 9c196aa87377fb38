#include "app/editor_document.h"
#include "catalogue/kinds.h"
#include "platform/files/files.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

using testing::IsEmpty;
using testing::SizeIs;

Bytes ContentOf(EditorDocument& document)
{
    return SaveModuleFile(document.Modifier().GetSynth().Root(), {});
}

TEST(Recovery, WhatIsNeitherSavedNorDiscardedIsLeftToTheNextProgram)
{
    const ScratchFolder folder;
    const std::string path = folder / "song.vlm";
    const auto edit = [](EditorDocument& document) {
        document.Modifier().Place(document.Modifier().GetSynth().Root(), Kind::Float, {20, 20});
        document.FollowEdits();
    };
    auto document = std::make_unique<EditorDocument>();
    edit(*document);
    EXPECT_THAT(Recovery::FindLeft(), IsEmpty()) << "it is still open";
    document->SaveAs(path);
    document.reset();
    EXPECT_THAT(Recovery::FindLeft(), IsEmpty()) << "it was saved";

    document = EditorDocument::Open(path, ReadFile(path), EditorDocument::Opening::Itself);
    edit(*document);
    const Bytes content = ContentOf(*document);
    document.reset();
    std::vector<Recovery> left = Recovery::FindLeft();
    ASSERT_THAT(left, SizeIs(1));
    EXPECT_THAT(Recovery::FindLeft(), IsEmpty()) << "one program has found it";

    document = EditorDocument::Recover(std::move(left.front()));
    EXPECT_EQ(ContentOf(*document), content);
    EXPECT_EQ(document->GetFile().path, path);
    EXPECT_FALSE(document->GetFile().HasChanged());
    EXPECT_TRUE(document->IsModified());
    EXPECT_TRUE(document->Modifier().GetSynth().IsAtRest());

    document = document->Wake();
    EXPECT_EQ(ContentOf(*document), content);
    EXPECT_TRUE(document->IsModified());
    EXPECT_FALSE(document->Modifier().GetSynth().IsAtRest());
    document->DiscardEdits();
    document.reset();
    EXPECT_THAT(Recovery::FindLeft(), IsEmpty());
}

TEST(Recovery, AFileThatHasEndedAProgramOpensAtRestUntilItWasStartedAndClosed)
{
    const ScratchFolder folder;
    const std::string path = folder / "song.vlm";
    EditorDocument().SaveAs(path);
    const auto opensAtRest = [&](bool isStarted) {
        auto document = EditorDocument::Open(path, ReadFile(path), EditorDocument::Opening::Itself);
        const bool isAtRest = document->Modifier().GetSynth().IsAtRest();
        if (isStarted)
            document = document->Wake();
        return isAtRest;
    };
    EXPECT_FALSE(opensAtRest(false));
    Recovery::Start(DocumentFile::At(path)); // it is never removed, as if the program had ended
    EXPECT_TRUE(opensAtRest(false));
    EXPECT_TRUE(opensAtRest(true));
    EXPECT_FALSE(opensAtRest(false));

    Recovery::Start(DocumentFile::At(path)).Keep(ReadOut(EditorDocument().Modifier().GetSynth().Root(), {}));
    EXPECT_TRUE(opensAtRest(false)); // and is replaced by what wasn't saved
    auto recovered = EditorDocument::Recover(std::move(Recovery::FindLeft().front()))->Wake();
    recovered->DiscardEdits();
    recovered.reset();
    EXPECT_FALSE(opensAtRest(false)) << "that was started and closed";
}

} // namespace
