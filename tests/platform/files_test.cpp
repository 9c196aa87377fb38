#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/parse_path.h"
#include "platform/files/paths.h"
#include "platform/files/settings.h"
#include "platform/files/zip.h"
#include "support/fixtures.h"
#include "support/full_disk.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

TEST(Files, AreFoundByEitherSeparatorAndEitherEncoding)
{
    const ScratchFolder folder;
    EXPECT_FALSE(CreateFolders(folder.Path() + "\\a\\b"));
    EXPECT_TRUE(CreateFolders(folder / "a/b"));

    WriteFile(folder.Path() + "\\a\\b\\t\xF6n.txt", AsBytes("content"));
    EXPECT_EQ(AsText(ReadFile(folder / "a/b/tön.txt")), "content");
}

TEST(Files, FailuresAreReported)
{
    const ScratchFolder folder;
    EXPECT_THROW(ReadFile(folder / "missing"), FileError);
    EXPECT_THROW(ReadFile(folder.Path()), FileError);
    EXPECT_THROW(ReadFile(""), FileError);
    EXPECT_THROW(WriteFile(folder / "missing/file", AsBytes("content")), FileError);
}

TEST(Files, StayWholeOnADiskThatFillsUpAnywhere)
{
    const ScratchFolder folder;
    const std::string path = folder / "song";
    const Bytes old(50'000, 1), later(100'000, 2);
    WriteFile(path, old);
    for (const size_t room : {0, 1, 16'384, 49'152, 99'999, 100'000}) {
        const bool fits = room >= later.size();
        const FullDisk disk(room);
        if (fits)
            EXPECT_NO_THROW(WriteFile(path, later));
        else
            EXPECT_THROW(WriteFile(path, later), FileError) << room;
        EXPECT_EQ(ReadFile(path), fits ? later : old) << room;
    }
}

TEST(Files, APipeIsWrittenToAndNotReplaced)
{
    const ScratchFolder folder;
    const std::string pipe = folder / "pipe", link = folder / "link";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    std::filesystem::create_symlink("pipe", link);
    const int reader = open(pipe.c_str(), O_RDWR | O_NONBLOCK);

    EXPECT_TRUE(CanWriteFile(link));
    WriteFile(link, AsBytes("content"));
    char text[8] = {};
    EXPECT_EQ(read(reader, text, sizeof text), 7);
    EXPECT_STREQ(text, "content");
    close(reader);
}

TEST(Paths, AreResolvedAgainstAFolder)
{
    const char* cases[][3] = {
        {R"(D:\proj\)", R"(data\t.txt)", R"(D:\proj\data\t.txt)"},
        {R"(D:\proj\)", R"(..\..\t.txt)", R"(D:\t.txt)"},
        {"/home/me", "t.txt", R"(\home\me\t.txt)"},
        {"/home/me", "\"./a b/../c/.hidden\"", R"(\home\me\c\.hidden)"},
        {"/home/me", "/etc/t.", R"(\etc\t.)"},
        {"/home/me", R"(C:\t.txt)", R"(C:\t.txt)"},
        {".", "../t.txt", R"(..\t.txt)"},
        {"/home/me", "", ""},
    };
    for (const auto& [folder, path, resolved] : cases)
        EXPECT_EQ(ResolvePath(path, folder), resolved);

    EXPECT_EQ(CParsePath(R"(C:\a\b.tar.gz)").GetFileName(), "b.tar.gz");
    EXPECT_EQ(CParsePath(R"(C:\a\b.tar.gz)", true).GetFullPath(), R"(C:\a\b.tar\)");
}

TEST(Paths, SplitAtTheLastSeparatorOfEitherKind)
{
    EXPECT_EQ(GetPathFolder("a/b\\c.d.wav"), "a/b");
    EXPECT_EQ(GetPathFolder("c.wav"), "");
    EXPECT_EQ(JoinPath("a\\", "\\b"), "a/b");
    EXPECT_EQ(JoinPath("/", "b"), "/b");

    std::string name = GetPathFileName("a\\b/c.d.wav");
    EXPECT_EQ(SplitExtension(name), ".wav");
    EXPECT_EQ(name, "c.d");
}

TEST(Zip, GivesBackWhatWentInOrRefuses)
{
    Bytes content(200'000);
    for (size_t i = 0; i < content.size(); ++i)
        content[i] = i % 7 + i / 1000;
    const Bytes zip = ZipOneEntry("entry", content);
    ASSERT_LT(zip.size(), content.size() / 10);
    EXPECT_EQ(UnzipFirstEntry(zip, content.size()), content);
    EXPECT_THROW(UnzipFirstEntry(zip, content.size() - 1), ArchiveError);

    for (size_t at = 0; at < zip.size(); ++at) {
        Bytes damaged = zip;
        damaged[at] ^= 0x10;
        try {
            EXPECT_TRUE(UnzipFirstEntry(damaged, 1 << 20) == content) << "byte " << at;
        } catch (const ArchiveError&) {
        }
    }
}

TEST(Settings, SurviveSavingUnlessTheyMakeNoSense)
{
    CAppSettings{.defaultZoom = 0, .fileCompression = false, .linkCurvature = 0.25f, .navigatorUpdates = 1}.Save();
    const auto loaded = CAppSettings::Load();
    EXPECT_EQ(loaded.defaultZoom, 8.0f);
    EXPECT_FALSE(loaded.fileCompression);
    EXPECT_EQ(loaded.linkCurvature, 0.25f);
    EXPECT_EQ(loaded.navigatorUpdates, 1);
}

TEST(Settings, TheInstallFolderIsMissedOnlyWhenItIsMissing)
{
    EXPECT_EQ(GetInstallFolder(), GetPluginFolder());

    const std::string store = std::getenv("XDG_CONFIG_HOME") + std::string("/Kelbry");
    CreateFolders(store);
    WriteFile(store + "/Velomander.conf", AsBytes("[General]\nInstall%20Folder=/no/such/folder\n"));
    EXPECT_EQ(GetInstallFolder(), "");
    EXPECT_EQ(TakeMessages().size(), 1u);
}
