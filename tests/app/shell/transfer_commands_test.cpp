/*
 * Runs the import and export commands through their actions and checks the setup and the reports
 * that result. The fixture hooks into modal dialogs: a task dialog is noted and cancelled before
 * it appears, while other dialogs open as usual and are answered by the test.
 */
#include "app/shell/transfer_commands.h"

#include <gtk/gtk.h>
#include <wx/modalhook.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/current_setup.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/inputs/text_edit.h"

using quor::String;

namespace {

class TransferCommands : public ModalDialogTest, private wxModalDialogHook {
  protected:
    TransferCommands() {
        // Comes before a test creates its setups, so that the plug-ins are there for them.
        plugIntoSetups();
        Register();
    }
    ~TransferCommands() override { CurrentSetup::instance().set(nullptr); }

    const TemporaryFolder folder;
    const String path = quor::fromSystemPath(folder.path / "race.xml");
    /// The titles of the reports that were shown, with a "+" if the log is offered.
    std::vector<String> titles;
    std::string texts; ///< the texts of the last report

  private:
    // Goes down through the children, because the text of a report may be in nested controls. Each
    // label ends with a line break, so neighbouring texts don't run together.
    void noteTexts(const wxWindow& window) {
        texts += String(window.GetLabel()).toUtf8() + '\n';
        for (const wxWindow* const child : window.GetChildren()) noteTexts(*child);
    }
    // With wxID_NONE the dialog is shown normally; with another value it isn't shown, and its
    // caller gets that value as the answer. The texts are cleared each time, whereas the titles
    // add up over the test.
    int Enter(wxDialog* dialog) override {
        if (!dynamic_cast<qwx::TaskDialog*>(dialog)) return wxID_NONE;
        titles.push_back(dialog->GetTitle() + String(dialog->FindWindow(wxID_OPEN) ? "+" : ""));
        texts.clear();
        noteTexts(*dialog);
        return wxID_CANCEL;
    }
    void Exit(wxDialog*) override {}
};

} // namespace

TEST_F(TransferCommands, ExportWhatIsStillBeingTyped) {
    const auto window = std::make_unique<AppMainFrame>();
    window->Show();
    ASSERT_TRUE(runUntil([&] { return window->IsActive(); }));
    CurrentSetup::instance().set(::Setup::createNew(DISPLAY_JW35));
    auto* const name = new qwx::TextEdit(window.get());
    name->committed.connect(name,
                            [](const String& text) { setSetupName(*CurrentSetup::instance().get(), text); });
    settle();
    name->SetFocus();
    // The text is typed but not committed, so the setup doesn't have it yet. The export has to
    // commit it first, or the name would be missing.
    type("wet");
    qwx::ActionHandler::instance().findByName("actions/exportSetupBinary")->trigger();
    EXPECT_EQ(getSetupName(*CurrentSetup::instance().get()), "wet");
    EXPECT_EQ(titles.size(), 1U) << "the user is asked to save it";
}

TEST_F(TransferCommands, OfferTheFilesThatTheDisplayTakes) {
    const auto window = std::make_unique<AppMainFrame>();
    const auto isOffered = [](const char* key) {
        return qwx::ActionHandler::instance().findByName(key)->isEnabled();
    };
    // The first element states the tuple type, and the braces after it are converted to that type.
    // The three displays cover packages only, logs only and neither.
    for (const auto& [type, takesPackages, logs] : {std::tuple(DISPLAY_OVX_L, true, false),
                                                    {DISPLAY_JW6, false, true},
                                                    {DISPLAY_MVK35, false, false}}) {
        CurrentSetup::instance().set(::Setup::createNew(type));
        settle();
        EXPECT_EQ(isOffered("actions/exportRawSetup"), takesPackages) << type;
        EXPECT_EQ(isOffered("actions/exportLoggerSetup"), logs) << type;
        EXPECT_TRUE(isOffered("actions/exportSetupBinary")) << type;
    }
}

TEST_F(TransferCommands, ImportXmlAndKeepTheOpenSetupWhenThatFails) {
    const auto window = std::make_unique<AppMainFrame>();
    const auto import = [&](const char* xml) {
        quor::writeFileBytes(path, xml);
        // The answer is arranged first, because trigger() returns only after the file dialog has
        // been closed.
        inNextNativeDialog([&](GtkDialog* dialog) { chooseFile(dialog, path); });
        qwx::ActionHandler::instance().findByName("actions/importXml")->trigger();
    };
    const std::shared_ptr<::Setup> former = ::Setup::createNew(DISPLAY_JW24);
    CurrentSetup::instance().set(former);
    import("<display_setup type=\"ZX81\"/>");
    // The pointers are compared, so a new setup with equal contents wouldn't pass.
    EXPECT_EQ(CurrentSetup::instance().get(), former);
    EXPECT_NE(texts.find("Display type ZX81 not recognised"), std::string::npos);
    // The log lies next to the imported file and has its whole name plus .log, here race.xml.log.
    EXPECT_TRUE(quor::readFileBytes(path + ".log").starts_with("ERROR: Display type ZX81 not recognised"));

    import("<display_setup type=\"JW35\"><setup_name>Car 7</setup_name></display_setup>");
    EXPECT_EQ(getSetupName(*CurrentSetup::instance().get()), "Car 7");
    EXPECT_TRUE(CurrentSetup::instance().get()->isModified()) << "it has no file yet";
    // Still only the report of the first import: the one that succeeded showed none. The plus sign
    // means that the log was offered.
    EXPECT_EQ(titles, std::vector<String>{"Failed to import setup+"});
}
