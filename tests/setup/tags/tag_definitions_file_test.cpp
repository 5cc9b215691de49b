/*
 * Tests the XML file that defines tags, by the names read from it and by its raw text. The
 * fixture's names() loads the file with a new object each time and so tells what is on disk, while
 * names() of a TagDefinitionsFile tells what that object holds. Changes are saved at once, must
 * keep what else is in the file, and must not overwrite a file that can't be read.
 */
#include "setup/tags/tag_definitions_file.h"

#include <fstream>
#include <sstream>

#include <gtest/gtest.h>
#include <sys/wait.h>

#include "framework/base/exception.h"
#include "support/temporary_folder.h"

using quor::String;
using quor::StringList;

namespace {

class TagDefinitionsFileTest : public testing::Test {
  protected:
    // The stream is a temporary and closes at the end of the statement, so the text is on disk
    // before the next call reads it.
    void write(const std::string& text) const { std::ofstream(path) << text; }
    std::string content() const {
        std::ostringstream text;
        // An empty file sets the fail bit of `text`, but str() still returns the empty string that
        // one of the damaged files is compared with.
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
    StringList names() const {
        TagDefinitionsFile file(path.native());
        file.load();
        return file.names();
    }
    /// Returns the message of a failed load, without the path and the position of the error.
    std::string failure() const {
        try {
            names();
        } catch (const quor::Exception& error) {
            const std::string message = error.message().toUtf8();
            // If the path isn't found, find() returns npos and the whole message is kept.
            return message.substr(0, message.find(": " + path.native()));
        }
        return {};
    }

    // Must be declared before `path`, which is built from it.
    const TemporaryFolder folder;
    const std::filesystem::path path = folder.path / "tags.xml";
};

} // namespace

TEST_F(TagDefinitionsFileTest, KeepsWhateverElseStandsInTheFile) {
    write(
        R"(<?xml version="1.0"?><!-- ours --><other/><tags version="2"><!-- wet --><tag name="Rain" colour="blue"/>
        <group><tag name="no tag"/></group><tag/><tag name="Été"/></tags>)");
    TagDefinitionsFile file(path.native());
    file.load();
    // Only tags directly below the root count, so the one in the group is missing. A tag without a
    // name is listed with an empty one.
    EXPECT_EQ(file.names(), (StringList{"Rain", "", "Été"}));

    file.addTag("Race & <Test>");
    // Already defined, so it must not appear twice. Removing "missing" must do no harm either.
    file.addTag("Rain");
    file.removeTag("");
    file.removeTag("missing");
    EXPECT_EQ(file.names(), (StringList{"Rain", "Été", "Race & <Test>"}));
    // The name with & and < has to survive being written as XML and read again.
    EXPECT_EQ(names(), file.names());
    for (const char* kept :
         {"<!-- ours -->", "<other/>", "version=\"2\"", "<!-- wet -->", "colour=\"blue\"", "no tag"})
        EXPECT_NE(content().find(kept), std::string::npos) << kept << " in " << content();
}

TEST_F(TagDefinitionsFileTest, IsMadeForItsFirstTag) {
    EXPECT_EQ(names(), StringList());
    TagDefinitionsFile file(path.native());
    file.removeTag("Rain");
    // Removing a tag from a file that doesn't exist must not create it.
    EXPECT_FALSE(exists(path));
    file.addTag("Rain");
    EXPECT_EQ(names(), StringList{"Rain"});
}

TEST_F(TagDefinitionsFileTest, ADamagedFileIsNeverWritten) {
    const struct {
        const char* text;
        const char* failure;
    } cases[] = {
        {"<tags><tag name=\"Rain\"/>", "Failed to load tag definitions file"},
        {"", "Tag definitions file does not contain a root <tags> element"},
        {"<Tags/>", "Tag definitions file does not contain a root <tags> element"},
    };
    // An element that isn't closed, an empty file, and a root whose name differs in case.
    for (const auto& [text, expected] : cases) {
        write(text);
        EXPECT_EQ(failure(), expected) << text;
        TagDefinitionsFile file(path.native());
        EXPECT_THROW(file.addTag("Race"), quor::Exception);
        // The failed change must leave the text as it was, so that it can still be repaired by
        // hand.
        EXPECT_EQ(content(), text);

        // Once the file can be read, the same object saves the new tag and then "Race", which it
        // has kept since the failure.
        write("<tags/>");
        file.addTag("Night");
        EXPECT_EQ(names(), (StringList{"Night", "Race"}))
            << "what couldn't be saved comes with the next change";
    }
}

TEST_F(TagDefinitionsFileTest, ProgramsThatDefineTagsAtTheSameTimeKeepThemAll) {
    constexpr int programs = 4;
    constexpr int tagsOfEach = 25;
    std::vector<pid_t> children;
    for (int program = 0; program < programs; ++program) {
        // Real processes are needed, since each must load and save the file on its own. If one
        // overwrote the changes of another, tags would be lost.
        const pid_t child = fork();
        if (child == 0) {
            TagDefinitionsFile file(path.native());
            for (int i = 0; i < tagsOfEach; ++i) file.addTag(String("%0 %1").arg(program).arg(i));
            // Ends the child without running destructors or exit handlers, which belong to the
            // test process. The temporary folder must outlive the children.
            _exit(0);
        }
        children.push_back(child);
    }
    for (const pid_t child : children) {
        // Starts with a value that fails the check, in case waitpid() doesn't set it.
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    // The names "0 0" to "3 24" all differ, so each lost tag lowers the count of 100.
    EXPECT_EQ(names().size(), size_t(programs * tagsOfEach));
}
