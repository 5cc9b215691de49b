/*
 * Tests the list of tags that a setup offers, merged from the setup itself, the file of the user
 * and the file common to all users. Defining a tag puts it into the setup and the user's file, but
 * undo covers the setup alone, so the tests look at the model, the items and the files separately.
 * The number behind a name in definitions() adds 1 for the user's file and 2 for the setup; a tag
 * from the common file alone has 0. Files that a test needs are written before it asks for the
 * model.
 */
#include "setup/tags/tag_definitions_model.h"

#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "setup/tags/tagged_setup.h"
#include "setup/tags/tags_model.h"
#include "store/velmora5.h"
#include "support/ui_thread.h"

using quor::RCPtr;
using quor::String;

namespace {

// UiThread supplies runPosted(), with which a test handles what was posted; the setup, its history
// and addPage() come from TaggedSetup.
class TagDefinitionsModelTest : public UiThread, protected TaggedSetup {
  protected:
    static void write(const String& path, const char* text) {
        quor::createDirectories(quor::parentPath(path));
        std::ofstream(path.toUtf8()) << text;
    }
    // Reads the file anew and so shows what was saved, whatever the model holds.
    static quor::StringList namesIn(const String& path) {
        TagDefinitionsFile file(path);
        file.load();
        return file.names();
    }

    /// Returns all tags with their sources, such as "Rain 3".
    std::string definitions() const {
        std::string all;
        for (const TagDefinition& tag : getTagDefinitionsModel(*setup).rows())
            all += (all.empty() ? "" : ", ") + tag.name.toUtf8() + " " + std::to_string(tag.sources);
        return all;
    }
};

} // namespace

TEST_F(TagDefinitionsModelTest, ListsTheTagsOfTheSetupTheUserAndEverybody) {
    write(commonTagsFilePath(), R"(<tags><tag name="Rain"/><tag name="ab"/><tag name="Zoo"/></tags>)");
    write(userTagsFilePath(), R"(<tags><tag name="a"/><tag name="Rain"/></tags>)");
    TagDefinitionsModel& tags = getTagDefinitionsModel(*setup);
    // Differs from "Rain" in case and is a tag of its own. Capitals sort before small letters, so
    // it comes last. It gets 3, as it is now in the setup and in the user's file.
    tags.defineTag("rain");
    EXPECT_EQ(definitions(), "Rain 1, Zoo 0, a 1, ab 0, rain 3");
    EXPECT_EQ(&getTagDefinitionsModel(*setup), &tags);
    EXPECT_TRUE(tags.contains("Zoo"));
    EXPECT_FALSE(tags.contains("zoo"));
    EXPECT_EQ(tags.nameAt(1).toUtf8(), "Zoo");
    // The five rows have the indexes 0 to 4; past them the name is empty.
    EXPECT_EQ(tags.nameAt(5).toUtf8(), "");

    history.undo();
    EXPECT_EQ(definitions(), "Rain 1, Zoo 0, a 1, ab 0, rain 1") << "the user still has it";
    // A semicolon separates the tags of an item, so a name that contains one would be read as two
    // tags.
    EXPECT_THROW(tags.defineTag("a;b"), quor::Exception);
    EXPECT_EQ(namesIn(userTagsFilePath()), (quor::StringList{"a", "Rain", "rain"}));
}

TEST_F(TagDefinitionsModelTest, ARemovedTagLeavesAllItems) {
    write(commonTagsFilePath(), R"(<tags><tag name="Everybody's"/></tags>)");
    write(userTagsFilePath(), R"(<tags><tag name="User's"/></tags>)");
    const RCPtr<SetupItem> first = addPage(3, "User's;Rain;Everybody's");
    const RCPtr<SetupItem> second = addPage(4, "Rain");
    TagDefinitionsModel& tags = getTagDefinitionsModel(*setup);
    tags.defineTag("Rain");
    EXPECT_EQ(tags.findUsers("Rain"), (quor::StringList{"Screen 3", "Screen 4"}));
    EXPECT_EQ(tags.findUsers(""), quor::StringList());

    const unsigned before = history.position();
    tags.removeTag("Rain");
    // Removing the tag changes two pages and the definition, yet it is a single step for the user.
    EXPECT_EQ(history.position(), before + 1);
    EXPECT_EQ(first->getUtf8String(VID_TAGS), "User's;Everybody's");
    EXPECT_EQ(second->getUtf8String(VID_TAGS), "");
    tags.removeTag("User's");
    // A tag of the common file can't be removed here: it stays defined, and the page keeps it.
    tags.removeTag("Everybody's");
    EXPECT_EQ(first->getUtf8String(VID_TAGS), "Everybody's");
    EXPECT_EQ(definitions(), "Everybody's 0");
    EXPECT_EQ(namesIn(userTagsFilePath()), quor::StringList());

    // Undo brings back the tags of the pages and the definition in the setup, but not the user's
    // file. "Rain" therefore has 2 instead of 3, and "User's" is on the page again without being
    // defined.
    history.moveTo(before);
    EXPECT_EQ(first->getUtf8String(VID_TAGS), "User's;Rain;Everybody's");
    EXPECT_EQ(definitions(), "Everybody's 0, Rain 2");
}

TEST_F(TagDefinitionsModelTest, ADamagedFileLeavesTheOtherTags) {
    write(commonTagsFilePath(), R"(<tags><tag name="Rain"/></tags>)");
    write(userTagsFilePath(), "<tags><tag");
    // Keeps the message from being shown and makes it available to lastMessage().
    const quor::MessageSuppression suppression;
    TagDefinitionsModel& tags = getTagDefinitionsModel(*setup);
    EXPECT_EQ(definitions(), "Rain 0");
    // The error is posted and not reported while the model loads, so the message is there only
    // after this call.
    runPosted();
    EXPECT_TRUE(quor::MessageSuppression::lastMessage().StartsWith(L"Failed to load tag definitions file: "));

    // Saving the user's file fails, but the setup has the tag by then: it is listed with 2,
    // without the 1 of the user.
    EXPECT_THROW(tags.defineTag("Race"), quor::Exception);
    EXPECT_EQ(definitions(), "Race 2, Rain 0");
}

TEST_F(TagDefinitionsModelTest, EveryStepCanBeUndone) {
    const RCPtr<SetupItem> page = addPage(3);
    TagDefinitionsModel& definitions = getTagDefinitionsModel(*setup);
    TagsModel tags(page);
    // Holds the hash of the setup for each position of the history, with the position as index.
    // Entries before the current one stay 0; the undo loop below ends at position 1, so it doesn't
    // compare hashes[0].
    std::vector<uint64_t> hashes(history.position() + 1);
    const auto hash = [&] { return VM5_getTreeHash(setup->getRoot()->storeItem()); };
    hashes.back() = hash();

    std::mt19937 random(26);
    // Few names, so that actions often meet a tag that is already there or already gone. Two of
    // them differ only in case.
    const std::vector<String> names{"Rain", "rain", "Race", "Driver 2"};
    for (int i = 0; i < 200; ++i) {
        const String name = names[random() % names.size()];
        switch (random() % 5) {
            case 0:
                definitions.defineTag(name);
                break;
            case 1:
                definitions.removeTag(name);
                break;
            case 2:
                tags.removeTag(name);
                break;
            case 3:
                tags.addTag(name);
                break;
            case 4:
                // Adds two tags in one call, or the same one twice if names[0] is drawn.
                tags.addTags({names[0], name});
                break;
        }
        // A new step moves the position up by one, to the size of the list, and its hash is added.
        // Without a step the hash must equal the last one. Together the checks demand that an
        // action leaves at most one step, and none only if the setup is unchanged.
        if (history.position() == hashes.size()) hashes.push_back(hash());
        ASSERT_EQ(history.position() + 1, hashes.size());
        ASSERT_EQ(hash(), hashes.back());
    }
    // Makes sure that enough of the 200 actions changed something.
    EXPECT_GT(hashes.size(), 100U);
    while (history.position() > 1) {
        history.undo();
        ASSERT_EQ(hash(), hashes[history.position()]);
    }
}
