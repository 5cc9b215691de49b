/*
 * Assigns help ids to a label and to actions, and checks which texts, tool tips and shortcuts they
 * take from the registry's records. Later assignments replace earlier ones on the same object, so
 * the order of the steps matters.
 */
#include "widgets/actions/help_id.h"

#include <wx/panel.h>
#include <wx/stattext.h>

#include "support/window_test.h"
#include "widgets/actions/action.h"

namespace {

class WindowHelp : public WindowTest {
  protected:
    wxStaticText* const label = new wxStaticText(frame, wxID_ANY, quor::String("as built"));
};

TEST_F(WindowHelp, GivesWindowsTheirTexts) {
    EXPECT_EQ(quor::helpIdOf(*label), "");
    quor::AssignHelpId("StatusBar/SetupCheck", label);
    EXPECT_EQ(label->GetLabel().utf8_string(), "as built") << "The record has no title";
    EXPECT_EQ(label->GetToolTipText().utf8_string(),
              "Setup check warnings/errors. Double click to display items.");
    EXPECT_EQ(quor::helpIdOf(*label), "StatusBar/SetupCheck");

    quor::AssignHelpId("UploadSetup/upload", label);
    EXPECT_EQ(label->GetLabel().utf8_string(), "Upload");
    // An unknown id throws before anything is changed: the label keeps the id it had.
    EXPECT_THROW(quor::AssignHelpId("UploadSetup/none", label), quor::HelpIdNotFoundException);
    EXPECT_EQ(quor::helpIdOf(*label), "UploadSetup/upload");
    // Null is accepted as a window, and does nothing that the test could notice.
    quor::AssignHelpId("UploadSetup/upload", nullptr);
}

TEST_F(WindowHelp, TakesNotesBelowTheToolTip) {
    quor::setToolTipNote(*label, "0 to 10");
    // Without a help id, the note isn't shown. With one whose record has no tool tip, the note
    // stands alone.
    EXPECT_EQ(label->GetToolTipText().utf8_string(), "");
    quor::AssignHelpId({.key = "ComApplication"}, label);
    quor::setToolTipNote(*label, "0 to 10");
    EXPECT_EQ(label->GetToolTipText().utf8_string(), "0 to 10");
    quor::AssignHelpId("gauge/bgGradient", label);
    quor::setToolTipNote(*label, "0 to 10");
    // A second note replaces the first, and the record's own text stays above it, separated by an
    // empty line.
    quor::setToolTipNote(*label, "0 to 20");
    EXPECT_EQ(label->GetToolTipText().utf8_string(), "The gradient background of the gauge\n\n0 to 20");
}

TEST_F(WindowHelp, GivesActionsTheirTextsAndShortcuts) {
    qwx::Action save;
    quor::AssignHelpId("actions/fileSave", save);
    EXPECT_EQ(save.name(), "actions/fileSave");
    EXPECT_EQ(save.label(), "&Save Setup");
    EXPECT_EQ(save.statusText(), "Save setup to disk");
    EXPECT_EQ(save.defaultAccelerator().GetFlags(), wxACCEL_CTRL);
    EXPECT_EQ(save.defaultAccelerator().GetKeyCode(), 'S');
    quor::AssignHelpId("actions/exportXml", save);
    EXPECT_EQ(save.statusText(), "Export setup in XML format.");

    for (const auto& [key, record] : quor::helpIdRegistry().records()) {
        // Only titles with a tab carry a shortcut. Each of those must be readable as a key, so a
        // mistyped one in the registry fails here with its record's key.
        if (!key.starts_with("actions/") || record.title.find('\t') == quor::String::npos) continue;
        qwx::Action action;
        quor::AssignHelpId(record, action);
        EXPECT_TRUE(action.defaultAccelerator().IsOk()) << key;
    }
}

} // namespace
