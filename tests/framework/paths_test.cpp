/*
 * Checks the path helpers against tables of literal paths and, in the last test, against a real
 * file. Slash and backslash paths stand side by side because the helpers judge the style from the
 * text itself, not from the system the test runs on. Taking apart, joining and finding roots have
 * to agree on that style, so each table mixes both kinds.
 */
#include "framework/base/paths.h"

#include <fstream>

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

using namespace quor;

TEST(Paths, AreTakenApart) {
    // A backslash separates only where the path is not plainly a slash path: "/a/left\right.txt"
    // keeps it in the name, while "Setups\My car.dash" is split at it. The shortest stem drops
    // endings that look like extensions, so "Spa 1.5.jw6.qvn" loses ".qvn" and ".jw6" but keeps
    // ".5", and "Spa v1.2 wet.qvn" keeps ".2 wet".
    const struct {
        const char* path;
        const char* folder;
        const char* name;
        const char* stem;
        const char* shortestStem;
        const char* extension;
    } cases[] = {
        {"/a/b.tar.gz", "/a", "b.tar.gz", "b.tar", "b", ".gz"},
        {"/a/b/", "/a/b", "", "", "", ""},
        {"/a", "/", "a", "a", "a", ""},
        {"/", "/", "", "", "", ""},
        {"a", "", "a", "a", "a", ""},
        {".profile", "", ".profile", ".profile", ".profile", ""},
        {"name.", "", "name.", "name", "name", "."},
        {"a/..", "a", "..", "..", "..", ""},
        {"Spa 1.5.jw6.qvn", "", "Spa 1.5.jw6.qvn", "Spa 1.5.jw6", "Spa 1.5", ".qvn"},
        {"Spa v1.2 wet.qvn", "", "Spa v1.2 wet.qvn", "Spa v1.2 wet", "Spa v1.2 wet", ".qvn"},
        {"/logs/12:30.run", "/logs", "12:30.run", "12:30", "12:30", ".run"},
        {"/a/left\\right.txt", "/a", "left\\right.txt", "left\\right", "left\\right", ".txt"},
        {"Setups\\My car.dash", "Setups", "My car.dash", "My car", "My car", ".dash"},
        {"C:\\a\\file.txt:stream", "C:\\a", "file.txt:stream", "file", "file", ".txt"},
        {"C:\\a", "C:\\", "a", "a", "a", ""},
        {"\\\\server\\share", "\\\\server\\", "share", "share", "share", ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.path);
        EXPECT_EQ(parentPath(expected.path), expected.folder);
        EXPECT_EQ(fileName(expected.path), expected.name);
        EXPECT_EQ(fileStem(expected.path), expected.stem);
        EXPECT_EQ(fileStemAll(expected.path), expected.shortestStem);
        EXPECT_EQ(fileExtension(expected.path), expected.extension);
    }
    // A dot in a folder's name is no extension, so "/a.b/c" has nothing to remove.
    EXPECT_EQ(removeExtension("/a.b/c.tar.gz"), "/a.b/c.tar");
    EXPECT_EQ(removeExtension("/a.b/c"), "/a.b/c");
    // The extension is passed without its dot and compared without regard to case.
    EXPECT_TRUE(hasExtension("/x/Setup.DASH", "dash"));
    EXPECT_FALSE(hasExtension("/x/Setup.dash", ".dash"));
}

TEST(Paths, JoinWithTheSeparatorOfTheirSystem) {
    EXPECT_EQ(appendPath("/a", "b/c"), "/a/b/c");
    EXPECT_EQ(appendPath("/a/", "b"), "/a/b");
    EXPECT_EQ(appendPath("/", "b"), "/b");
    EXPECT_EQ(appendPath("", "b"), "b");
    // An absolute second path replaces the first, whichever system it belongs to.
    EXPECT_EQ(appendPath("/a", "/b"), "/b");
    EXPECT_EQ(appendPath("/a", "C:\\b"), "C:\\b");
    // The separator is taken from the first path: a drive with backslashes gets a backslash,
    // "C:/a" gets a slash.
    EXPECT_EQ(appendPath("C:\\a", "b"), "C:\\a\\b");
    EXPECT_EQ(appendPath("C:/a", "b"), "C:/a/b");
}

TEST(Paths, KnowTheirRoots) {
    const struct {
        const char* path;
        const char* root;
        bool isServer;
    } cases[] = {{"/x/y", "/", false},
                 {"/", "/", false},
                 {"x/y", "", false},
                 {"C:\\x\\y", "C:\\", false},
                 {"C:x", "", false},
                 {"\\\\server\\share\\y", "\\\\server\\", false},
                 {"\\\\server", "\\\\server", true}};
    // An empty root is what makes a path relative, so "C:x" counts as relative in spite of its
    // drive letter.
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.path);
        EXPECT_EQ(rootPath(expected.path), expected.root);
        EXPECT_EQ(isAbsolutePath(expected.path), *expected.root != 0);
        EXPECT_EQ(isRootPath(expected.path), String(expected.root) == expected.path);
        EXPECT_EQ(isUncServerPath(expected.path), expected.isServer);
        EXPECT_EQ(isUncPath(expected.path), String(expected.path).StartsWith(L"\\\\"));
    }
}

TEST(Paths, ComeFromWhatAUserPastes) {
    // Blanks around a URL are dropped and its percent codes decoded. A foreign host or an encoded
    // slash gives an empty path, since neither can name a local file unambiguously.
    const struct {
        const char* text;
        const char* path;
    } cases[] = {{" file:///home/a%20b/%C3%BC.txt ", "/home/a b/\u00fc.txt"},
                 {"file:///C:/a%20b/c.txt", "C:/a b/c.txt"},
                 {"file://elsewhere/a", ""},
                 {"file:///a%2Fb", ""},
                 {"Setups\\a.dash", "Setups/a.dash"},
                 {"/a b", "/a b"}};
    for (const auto& expected : cases) EXPECT_EQ(localPathFromText(expected.text), expected.path);
}

TEST(Paths, KeepNamesThatAreNoUtf8) {
    const TemporaryFolder folder;
    // The byte E9 before a blank is not valid UTF-8, while C3 A9 is. Both have to come back as the
    // same bytes, or the file could not be found again.
    const std::filesystem::path name = folder.path / "caf\xe9 \xc3\xa9.txt";
    std::ofstream(name) << "found";
    const String text = fromSystemPath(name);
    EXPECT_EQ(toSystemPath(text), name);
    EXPECT_TRUE(std::filesystem::exists(toSystemPath(appendPath(parentPath(text), fileName(text)))));
}
