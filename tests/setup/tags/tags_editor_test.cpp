/*
 * Types into the tags editor of a page, clicks its buttons, and compares the result with the text
 * stored in VID_TAGS. The editor has two children, found by their index: the picker that takes a
 * name, and an area with one window for each tag. A name that isn't defined yet leads to a native
 * message, whose answer has to be registered before the message opens. The last tests use the
 * editor as part of a property form and as the editor of a single property.
 */
#include "setup/tags/tags_editor.h"

#include <wx/sizer.h>

#include "framework/serial/xml/archive_xml.h"
#include "setup/tags/tag_definitions_model.h"
#include "setup/tags/tag_picker.h"
#include "setup/tags/tagged_setup.h"
#include "setup/tags/tags_property.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/app.h"
#include "widgets/windows/typed_text.h"

using quor::RCPtr;

namespace {

class TagsEditorTest : public ModalDialogTest, protected TaggedSetup {
  protected:
    TagsEditorTest() {
        area->SetSizer(new wxBoxSizer(wxVERTICAL));
        area->GetSizer()->Add(editor, 0, wxEXPAND);
        settle();
    }
    // The theme belongs to the application, so a dark theme left by one test would reach the next.
    // The destructor resets it even if an assertion ended the test early.
    ~TagsEditorTest() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    std::string stored() const { return page->getUtf8String(VID_TAGS); }
    TagPicker* picker() const { return dynamic_cast<TagPicker*>(editor->GetChildren()[0]); }
    wxWindow* buttonArea() const { return editor->GetChildren()[1]; }
    /// Types a tag, and answers the message that may follow.
    void enter(const char* text, std::optional<GtkResponseType> answer = {}) {
        // After a message, the window needs some time to get the focus back.
        EXPECT_TRUE(runUntil([this] { return frame->IsActive(); }));
        picker()->SetFocus();
        type(text);
        bool isAnswered = false;
        // Registers the answer only when the picker reports the text, and only if one is expected,
        // so that no callback is left waiting for a later dialog.
        const auto entered = picker()->textEntered.connect([&] {
            if (!answer) return;
            inNextNativeDialog([&](GtkDialog* dialog) {
                gtk_dialog_response(dialog, *answer);
                isAnswered = true;
            });
        });
        press(WXK_RETURN);
        settle();
        // The handler refers to local variables of this call, so it must not outlive it.
        entered.disconnect();
        // Fails if the expected message didn't come.
        EXPECT_EQ(isAnswered, answer.has_value()) << text;
        // The box is emptied whether the tag was taken, declined or refused.
        EXPECT_EQ(picker()->textBox().text().toUtf8(), "");
    }

    // Wraps the item in a property that is edited by a TagsEditor. The accessor keeps its own
    // pointer to the item.
    static RCPtr<quor::Property> makeProperty(const RCPtr<SetupItem>& item, const char* label) {
        return quor::makeAccessorProperty(quor::functionAccessor([item] { return item; }),
                                          std::make_shared<quor::PropertyDescription>("tags", label),
                                          TagsEditorPolicy());
    }

    // The order of these members matters: the editor is created from the page and the area before
    // it. The windows are plain pointers because their parent windows delete them.
    const RCPtr<SetupItem> page = addPage(3);
    wxPanel* const area = new wxPanel(frame);
    TagsEditor* const editor = new TagsEditor(area, page);
};

} // namespace

TEST_F(TagsEditorTest, AddsWhatIsTypedAndRemovesItByItsButton) {
    getTagDefinitionsModel(*setup).defineTag("Race");
    // Race is defined and so needs no question; the spaces around it are cut off.
    enter(" Race ");
    EXPECT_EQ(stored(), "Race");
    enter("Rain", GTK_RESPONSE_NO);
    EXPECT_EQ(stored(), "Race");
    // Defining the new tag and adding it to the page are undone together.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter("Rain", GTK_RESPONSE_YES); }));
    EXPECT_EQ(stored(), "Race;Rain");
    EXPECT_TRUE(getTagDefinitionsModel(*setup).contains("Rain"));
    EXPECT_EQ(lastStep(), "Add tag \"Rain\" to Screen 3");
    // A semicolon can't be part of a name, so a message refuses it.
    enter("a;b", GTK_RESPONSE_OK);
    // A tag that the page already has, like a blank text below, is dropped without a message.
    enter("Rain");
    enter("  ");
    // Gives the arrow key a tag that it could pick, as the page doesn't have Night yet.
    getTagDefinitionsModel(*setup).defineTag("Night");
    press(WXK_DOWN);
    EXPECT_EQ(stored(), "Race;Rain") << "the arrows pick nothing";
    ASSERT_EQ(buttonArea()->GetChildren().size(), 2);

    for (const char* rest : {"Rain", ""}) {
        // The second child of a tag's window is its remove button. Once Race is gone, Rain takes
        // index 0, so the same click removes both in turn.
        click(*buttonArea()->GetChildren()[0]->GetChildren()[1]);
        settle();
        EXPECT_EQ(stored(), rest);
    }
    EXPECT_EQ(buttonArea()->GetChildren().size(), 0);
    // The undo changes the item, not the editor; the window for Rain must come back by itself.
    history.undo();
    settle();
    EXPECT_EQ(buttonArea()->GetChildren().size(), 1);
}

TEST_F(TagsEditorTest, OpensTheDefinitionsByShiftAndAnArrow) {
    EXPECT_TRUE(runUntil([this] { return frame->IsActive(); }));
    picker()->SetFocus();
    bool isOpened = false;
    picker()->textBox().Bind(wxEVT_KEY_DOWN, [&](wxKeyEvent& event) {
        // Lets the key go on to the picker, which would otherwise never open the dialog.
        event.Skip();
        // Other keys, such as Shift itself, must not register the callback.
        if (event.GetKeyCode() != WXK_DOWN) return;
        inNextDialog([&](wxDialog& dialog) {
            isOpened = true;
            dialog.EndModal(wxID_CANCEL);
        });
    });
    press(WXK_DOWN, wxMOD_SHIFT);
    EXPECT_TRUE(runUntil([&] { return isOpened; }));
    settle();
    EXPECT_EQ(stored(), "");
}

TEST_F(TagsEditorTest, TakesWhatIsLeftByTab) {
    // Gives Tab another field to move to, so that the picker loses the focus.
    area->GetSizer()->Add(new qwx::TextEdit(area));
    area->Layout();
    EXPECT_TRUE(runUntil([this] { return frame->IsActive(); }));
    picker()->SetFocus();
    type("wet");
    // The tag isn't defined, so leaving the field raises the question; its answer is registered
    // when the text is committed.
    picker()->textBox().committed.connect([this] { answerNextNativeDialog(GTK_RESPONSE_YES); });
    press(WXK_TAB);
    EXPECT_TRUE(runUntil([this] { return stored() == "wet"; }));
    EXPECT_EQ(picker()->textBox().text().toUtf8(), "");
}

TEST_F(TagsEditorTest, TakesWhatIsTypedWhenTheSetupIsSaved) {
    getTagDefinitionsModel(*setup).defineTag("Race");
    EXPECT_TRUE(runUntil([this] { return frame->IsActive(); }));
    picker()->SetFocus();
    type("Race");
    // No key ends the input here. This call alone has to bring the text into the page, and Race is
    // defined so that no question interrupts it.
    EXPECT_TRUE(qwx::finishTyping());
    settle();
    EXPECT_EQ(stored(), "Race");
    EXPECT_EQ(picker()->textBox().text().toUtf8(), "");
}

TEST_F(TagsEditorTest, ItsRowInAFormGrowsWithTheTags) {
    quor::PropertyModel properties;
    properties.addProperty(makeProperty(page, "Tags"), nullptr);
    properties.addProperty(makeProperty(addPage(4), "Below"), nullptr);
    // Deletes the editor of the fixture as well, so `area`, `editor`, picker() and buttonArea()
    // must not be used from here on.
    area->Destroy();
    auto* const form = new qwx::PropertyForm(frame);
    form->setObject(&properties);
    std::vector<const wxWindow*> editors;
    for (const wxWindow* child : form->GetChildren())
        if (dynamic_cast<const TagsEditor*>(child)) editors.push_back(child);
    ASSERT_EQ(editors.size(), 2);
    // Returns the height of the first editor at this width of the frame, and checks each time that
    // the second row starts below it.
    const auto heightAt = [&](int width) {
        frame->SetClientSize(width, 320);
        settle();
        settle();
        EXPECT_GE(editors[1]->GetPosition().y, editors[0]->GetRect().GetBottom());
        return editors[0]->GetSize().y;
    };

    const int empty = heightAt(700);
    // Ten tags don't fit into one line at a width of 700, so the editor has to grow; at 320 they
    // need still more height.
    TagsModel(page).addTags({"Race", "Rain", "Driver 1", "Driver 2", "Night", "Practice", "Qualifying",
                             "24 h", "Été", "Test & tune"});
    const int wide = heightAt(700);
    EXPECT_GT(wide, empty);
    EXPECT_GT(heightAt(320), wide);
    const wxWindow* const lastTag = editors[0]->GetChildren()[1]->GetChildren().GetLast()->GetData();
    // The last tag must not be cut off. Screen coordinates are used because the two windows have
    // different parents.
    EXPECT_LE(lastTag->GetScreenRect().GetBottom(), editors[0]->GetScreenRect().GetBottom());
    keepPicture(*frame, "tags_editor_light");
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    settle();
    keepPicture(*frame, "tags_editor_dark");
    // The editor shrinks back to the same height after having been narrow.
    EXPECT_EQ(heightAt(700), wide);
}

TEST_F(TagsEditorTest, IsTheEditorOfAReadOnlyProperty) {
    TagsModel(page).addTags({"Race", "Rain"});
    const auto property = makeProperty(page, "Tags");
    // The property has no text or variant of its own: it shows a placeholder, refuses to give a
    // variant and ignores a text that is set. The tags change through the editor and through
    // serialization.
    EXPECT_EQ(property->getStringValue().toUtf8(), "{tags}");
    EXPECT_THROW(property->getVariant(), quor::PropertyError);
    property->setStringValue("Test");
    EXPECT_EQ(stored(), "Race;Rain");
    const std::unique_ptr<wxWindow> cellEditor(property->createEditor({nullptr, area, true}));
    EXPECT_TRUE(dynamic_cast<TagsEditor*>(cellEditor.get()));

    // Starts with another tag to show that pasting replaces the tags instead of adding to them.
    const RCPtr<SetupItem> other = addPage(4, "Old");
    quor::ArchiveXml copied(quor::ArchiveMode::Store);
    property->serialize(copied);
    quor::ArchiveXml pasted(quor::ArchiveMode::Load);
    pasted.parseBytes(copied.toStdString());
    const SetupUndoScope scope(*setup, "Paste");
    makeProperty(other, "Tags")->serialize(pasted);
    EXPECT_EQ(other->getUtf8String(VID_TAGS), "Race;Rain");
}
