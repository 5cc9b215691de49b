/*
 * Edits the tags of a page through TagsModel and checks the text in VID_TAGS, the rows, and the
 * undo steps with their names. Further tests change the item from outside the model, and carry the
 * tags to another state of the item through XML.
 */
#include "setup/tags/tags_model.h"

#include <gtest/gtest.h>

#include "framework/serial/xml/archive_xml.h"
#include "setup/tags/tagged_setup.h"

using quor::RCPtr;
using quor::String;

namespace {

class TagsModelTest : public testing::Test, protected TaggedSetup {
  protected:
    // Writes the text past the model, as an undo step of its own.
    void store(const String& text) const {
        const SetupUndoScope scope(*setup, "Store");
        page->setString(VID_TAGS, text);
    }
    std::string stored() const { return page->getUtf8String(VID_TAGS); }

    const RCPtr<SetupItem> page = addPage(3);
};

} // namespace

TEST_F(TagsModelTest, EachEditIsOneStepWithItsName) {
    TagsModel tags(page);
    EXPECT_EQ(tags.rowCount(), 0);
    const unsigned start = history.position();
    tags.addTag("Rain");
    EXPECT_EQ(lastStep(), "Add tag \"Rain\" to Screen 3");
    tags.addTag("Rain");
    // Adds Race and rain only: Rain is there already, and the second Race repeats the first.
    tags.addTags({"Race", "Rain", "rain", "Race"});
    EXPECT_EQ(lastStep(), "Add multiple tags to Screen 3");
    EXPECT_EQ(stored(), "Rain;Race;rain");
    tags.removeTag("Race");
    EXPECT_EQ(lastStep(), "Remove tag \"Race\" from Screen 3");
    tags.removeTag("Race");
    // The three steps are the first addTag, addTags and the first removeTag.
    EXPECT_EQ(history.position(), start + 3) << "what changes nothing is no step";

    tags.removeTag("Rain");
    tags.removeTag("rain");
    EXPECT_EQ(stored(), "");
    EXPECT_TRUE(page->hasValue(VID_TAGS)) << "no tags are an empty text";
    while (history.position() > start) history.undo();
    // Undoing to the start removes the value itself, whereas removing the last tag leaves an empty
    // text.
    EXPECT_FALSE(page->hasValue(VID_TAGS));
    EXPECT_EQ(tags.rowCount(), 0);
}

TEST_F(TagsModelTest, FollowsItsItem) {
    TagsModel tags(page);
    TagsModel others(page);
    others.addTag("a");
    EXPECT_TRUE(tags.hasTag("a"));
    store(";b;;c;b;");
    // The rows leave out empty parts and repeated names, while the stored text is still as it was
    // written.
    EXPECT_EQ(tags.rows(), (quor::StringList{"b", "c"}));
    // The page has this tag already, but the call still tidies the stored text.
    tags.addTag("b");
    EXPECT_EQ(stored(), "b;c");
}

TEST_F(TagsModelTest, MovesTheTagsToAnotherItem) {
    const auto textOf = [](TagsModel& tags) {
        quor::ArchiveXml archive(quor::ArchiveMode::Store);
        archive.serializeElement("tags", tags);
        return archive.toStdString();
    };
    TagsModel tags(page);
    EXPECT_NE(textOf(tags).find("<tags/>"), std::string::npos) << textOf(tags);
    tags.addTags({"a", "b"});
    const std::string text = textOf(tags);
    EXPECT_NE(text.find(R"(<tags length="2"><item>a</item><item>b</item></tags>)"), std::string::npos)
        << text;

    // Loading replaces this tag; it doesn't add to it.
    store("c");
    const SetupUndoScope scope(*setup, "Paste");
    quor::ArchiveXml archive(quor::ArchiveMode::Load);
    archive.parseBytes(text);
    archive.serializeElement("tags", tags);
    EXPECT_EQ(stored(), "a;b");
}
