/*
 * Operates the tag definitions dialog with simulated keys and clicks, and checks the defined tags,
 * the undo history and the names that the dialog reports as selected. ShowModal blocks, so
 * whileOpen registers the actions first and they run once the dialog is open. Questions asked by
 * the dialog are answered in the same way, by a callback registered before the button is pressed.
 * The tests read the definitions from the model of the same setup that the dialog edits.
 */
#include "setup/tags/tags_definitions_dialog.h"

#include <fstream>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "setup/tags/tag_definitions_model.h"
#include "setup/tags/tagged_setup.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::StringList;

namespace {

class TagsDefinitionsDialogTest : public ModalDialogTest, protected TaggedSetup {
  protected:
    /// Shows the dialog, calls `act` while it is open, and closes it.
    void whileOpen(std::function<void()> act) {
        // Must come before ShowModal, which returns only after this callback has ended the dialog.
        // The grid is looked up here, so `grid` is null until then.
        inNextDialog([&](wxDialog&) {
            grid = findGrid(dialog);
            act();
            dialog.endDialog(wxID_CANCEL);
        });
        dialog.ShowModal();
    }
    static qwx::AbstractModelGrid* findGrid(const wxWindow& window) {
        // Searches the direct children only, and returns null if none of them is a grid.
        for (wxWindow* child : window.GetChildren())
            if (auto* const found = dynamic_cast<qwx::AbstractModelGrid*>(child)) return found;
        return nullptr;
    }

    // The buttons are found by their order among the siblings: Add, Remove, OK. A window inserted
    // between them would make these helpers return another one, or null.
    qwx::Button& addButton() const { return *buttonBefore(removeButton()); }
    qwx::Button& removeButton() const { return *buttonBefore(*dialog.FindWindow(wxID_OK)); }
    static qwx::Button* buttonBefore(const wxWindow& window) {
        return dynamic_cast<qwx::Button*>(window.GetPrevSibling());
    }

    /// Removes the selected tags, and answers the question by this button. Returns the texts of the question.
    std::string removeAndAnswer(int button) {
        std::string content;
        inNextDialog([this, button, &content](wxDialog& question) {
            keepPicture(question, "tags_in_use");
            // The texts lie two levels down, in the children of the dialog's areas. The bar after
            // each label lets a test look for a complete label, as in "|Used by 6 items|".
            for (wxWindow* area : question.GetChildren())
                for (wxWindow* child : area->GetChildren())
                    content += wxString(child->GetLabel()).utf8_string() + "|";
            click(*question.FindWindow(button));
        });
        // The question opens and is answered during this call, so the content is complete when it
        // returns.
        removeButton().press();
        return content;
    }

    StringList definedTags() const {
        StringList names;
        for (const TagDefinition& tag : definitions.rows()) names.push_back(tag.name);
        return names;
    }
    // Selects the rows from first to last, both included. The focus goes to the grid so that a
    // Delete key pressed next arrives there.
    void selectRows(int first, int last) {
        ModelSelection selection;
        for (int row = first; row <= last; ++row) selection.add(ModelIndex(row, 0));
        grid->viewport().SetFocus();
        grid->setSelectionFrom(selection, definitions);
    }

    TagDefinitionsModel& definitions = getTagDefinitionsModel(*setup);
    TagsDefinitionsDialog dialog{frame, *setup};
    qwx::AbstractModelGrid* grid = nullptr;
};

} // namespace

TEST_F(TagsDefinitionsDialogTest, EnterStartsTheNextName) {
    definitions.defineTag("Rain");
    whileOpen([&] {
        click(addButton());
        type("Race");
        // Return accepts the name and starts the next one, so the typing goes on without another
        // click on Add.
        press(WXK_RETURN);
        // The spaces around the name are cut off, those within it stay.
        type("  Driver 2 ");
        press(WXK_RETURN);
        EXPECT_EQ(definedTags(), (StringList{"Driver 2", "Race", "Rain"}));
        type("a;b"); // the field doesn't accept the semicolon
        press(WXK_RETURN);
        keepPicture(dialog, "tags_definitions");
        // Escape ends the input of a name, not the dialog.
        press(WXK_ESCAPE);
        EXPECT_TRUE(dialog.IsModal());
    });
    // The name typed as "a;b" was accepted as "ab". It comes last because capital letters sort
    // before small ones.
    EXPECT_EQ(definedTags(), (StringList{"Driver 2", "Race", "Rain", "ab"}));
    EXPECT_EQ(lastStep(), "Define Tag: ab");
}

TEST_F(TagsDefinitionsDialogTest, OkPicksNothingThatIsntSelected) {
    for (const char* name : {"Race", "Wet"}) definitions.defineTag(name);
    whileOpen([&] {
        selectRows(0, 0);
        press(WXK_DELETE); // the next tag takes the selected row
        EXPECT_EQ(definedTags(), StringList{"Wet"});
        // Wet has moved into the row that was selected, but it must not be reported as picked.
        EXPECT_EQ(dialog.selectedNames(), StringList());
    });
}

TEST_F(TagsDefinitionsDialogTest, ADoubleClickPicksATag) {
    definitions.defineTag("Race");
    definitions.defineTag("Rain");
    std::string chosen;
    dialog.tagChosen.connect([&](const quor::String& name) { chosen = name.toUtf8(); });
    whileOpen([&] {
        // The tags are sorted, so row 1 is Rain.
        const wxRect cell = grid->cellClientRect(1, 0);
        doubleClick(grid->viewport(), {cell.x + 20, cell.y + cell.height / 2});
        EXPECT_FALSE(grid->openEditor());
        press(WXK_RETURN);
        EXPECT_FALSE(grid->openEditor()) << "a tag keeps its name";
    });
    EXPECT_EQ(chosen, "Rain");
    // The selection can still be read after the dialog has ended.
    EXPECT_EQ(dialog.selectedNames(), StringList{"Rain"});
}

TEST_F(TagsDefinitionsDialogTest, AsksBeforeTagsInUseAreRemoved) {
    for (const char* name : {"Free", "Race", "Rain"}) definitions.defineTag(name);
    const auto first = addPage(3, "Race;Rain");
    const auto second = addPage(4, "Race");
    // Taken after the tags and pages were added, so that the difference at the end counts the
    // removals alone.
    const unsigned before = history.position();
    whileOpen([&] {
        // Row 0 is Free. No page has this tag, so it goes without a question, and Race and Rain
        // move up to rows 0 and 1.
        selectRows(0, 0);
        press(WXK_DELETE);
        EXPECT_EQ(definedTags(), (StringList{"Race", "Rain"})) << "nobody uses it";

        selectRows(0, 1);
        const std::string question = removeAndAnswer(wxID_CANCEL);
        EXPECT_EQ(definedTags(), (StringList{"Race", "Rain"}));
        // The users are listed tag by tag: Screen 3 and Screen 4 for Race, then Screen 3 again for
        // Rain.
        EXPECT_NE(question.find("Screen 3\nScreen 4\nScreen 3"), std::string::npos) << question;

        // This button goes ahead with the removal. The tags leave the definitions and the first
        // page's text in a single step.
        removeAndAnswer(wxID_IGNORE);
    });
    EXPECT_EQ(definedTags(), StringList());
    EXPECT_EQ(first->getUtf8String(VID_TAGS), "");
    EXPECT_EQ(lastStep(), "Remove Tags: Race;Rain");
    // One step for Free and one for Race and Rain together; the cancelled question added none.
    EXPECT_EQ(history.position(), before + 2);
}

TEST_F(TagsDefinitionsDialogTest, ManyUsersBecomeANumber) {
    definitions.defineTag("Race");
    // Six users are summed up as a number, while the two users of Race in the test above are still
    // listed by name.
    for (uint16_t page = 1; page <= 6; ++page) addPage(page, "Race");
    std::string question;
    whileOpen([&] {
        selectRows(0, 0);
        question = removeAndAnswer(wxID_CANCEL);
    });
    EXPECT_NE(question.find("|Used by 6 items|"), std::string::npos) << question;
}

TEST_F(TagsDefinitionsDialogTest, SaysWhichTagsStay) {
    quor::createDirectories(quor::parentPath(commonTagsFilePath()));
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the next setup is opened. The fixture's own model was created before the file existed, which
    // is why a second setup is used.
    std::ofstream(commonTagsFilePath().toUtf8()) << R"(<tags><tag name="Rain"/></tags>)";
    const OpenSetup other;
    TagDefinitionsModel& tags = getTagDefinitionsModel(*other.setup);
    tags.defineTag("Race");
    TagsDefinitionsDialog otherDialog(frame, *other.setup);
    findGrid(otherDialog)->setSelectionFrom(ModelSelection({0, 0}, {1, 0}, &tags), tags);
    EXPECT_EQ(otherDialog.selectedNames(), (StringList{"Race", "Rain"}));

    // Keeps the message from opening a box that would wait for an answer, and makes its text
    // available to the check below.
    const quor::MessageSuppression suppression;
    buttonBefore(*otherDialog.FindWindow(wxID_OK))->press();
    EXPECT_EQ(quor::MessageSuppression::lastMessage().toUtf8(),
              "These tags are defined for all users of this computer and can't be removed: Rain");
    // Race is gone, as the refusal concerns only the tag from the common file.
    EXPECT_EQ(tags.rowCount(), 1);
}
