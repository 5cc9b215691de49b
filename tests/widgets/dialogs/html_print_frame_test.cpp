/*
 * Shows a page in a print frame and checks what is copied, previewed, printed and saved from it.
 * The frame holds two versions, one for the screen and one for paper, whose texts differ so that
 * each result reveals its source. Menu items are chosen by keyboard from the context menu, and
 * xclip and xmllint read the results as other programs would.
 */
#include "widgets/dialogs/html_print_frame.h"

#include <wx/print.h>
#include <wx/utils.h>

#include "framework/services/files.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/html_view.h"

namespace {

using quor::String;

class HtmlPrintFrames : public ModalDialogTest {
  protected:
    // The window belongs to the toolkit, so TearDown closes it instead of deleting it.
    qwx::HtmlPrintFrame* const pages = new qwx::HtmlPrintFrame(frame, "Units");
    qwx::HtmlView* view = nullptr;

    void SetUp() override {
        pages->setHtml("<html><body bgcolor=\"#303030\" text=\"white\"><b>Shown</b> 5 µm</body></html>",
                       "<html><body>20 µm, 90 °, α β Ω</body></html>");
        pages->Show();
        for (auto* const child : pages->GetChildren())
            if (auto* const found = dynamic_cast<qwx::HtmlView*>(child)) view = found;
        picture(*pages); // makes sure that the page has been drawn
    }
    void TearDown() override { pages->Close(); }

    /// Chooses an item of the menu that a right click on the page opens.
    void choose(int item) {
        // The handler is bound before the click because the menu takes over the event loop once it
        // is open. CallAfter holds the keys back until the menu can receive them. Nothing is
        // selected at first, so item 0 takes one step down and item 2 takes three. The handler
        // stays bound, so a test can call this only once.
        pages->Bind(wxEVT_MENU_OPEN, [=, this](wxMenuEvent& event) {
            event.Skip();
            pages->CallAfter([=, this] {
                for (int row = 0; row <= item; ++row) press(WXK_DOWN);
                press(WXK_RETURN);
            });
        });
        click(*view, {30, 10}, wxMOUSE_BTN_RIGHT);
    }
    // Waits for the command to end and returns its standard output, without a line break after the
    // last line.
    static std::string output(const String& command) {
        wxArrayString lines;
        wxExecute(command, lines);
        return String(wxJoin(lines, '\n')).toUtf8();
    }
};

TEST_F(HtmlPrintFrames, CopyWhatIsSelected) {
    keepPicture(*pages, "html_print_frame");
    view->SelectAll();
    choose(0);
    // The selection is copied from the page on the screen, as plain text without its markup.
    EXPECT_EQ(qwx::clipboardText(), String("Shown 5 µm"));
}

TEST_F(HtmlPrintFrames, PreviewWhatIsPrinted) {
    auto* const button = dynamic_cast<qwx::Button*>(wxWindow::FindWindowByLabel(L"Print Pre&view...", pages));
    button->press();
    const auto preview = [this] {
        for (auto* const child : pages->GetChildren())
            if (auto* const opened = dynamic_cast<wxPreviewFrame*>(child)) return opened;
        return static_cast<wxPreviewFrame*>(nullptr);
    };
    ASSERT_TRUE(preview());
    keepPicture(*preview(), "html_print_preview");
    preview()->Close();
    // Closing a frame only schedules its destruction, so it remains among the children for a
    // while.
    EXPECT_TRUE(runUntil([&] { return !preview(); }));
}

/// Collects the labels of the selected radio buttons in a dialog of the desktop.
void findChosen(GtkWidget* widget, void* found) {
    if (GTK_IS_RADIO_BUTTON(widget) && gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(widget)))
        static_cast<std::string*>(found)->append(gtk_button_get_label(GTK_BUTTON(widget))).append("\n");
    // Unlike gtk_container_foreach, this also visits the internal children of composite widgets.
    // The same string is handed down through all levels.
    if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), findChosen, found);
}

TEST_F(HtmlPrintFrames, PrintAllPagesUnlessTheUserChoosesSome) {
    std::string chosen;
    inNextNativeDialog([&](GtkDialog* dialog) {
        findChosen(GTK_WIDGET(dialog), &chosen);
        gtk_dialog_response(dialog, GTK_RESPONSE_CANCEL);
    });
    dynamic_cast<qwx::Button&>(*wxWindow::FindWindowByLabel(L"&Print...", pages)).press();
    // The label is looked up in GTK's own translations, so the test doesn't depend on the language
    // of the desktop.
    EXPECT_THAT(chosen, testing::HasSubstr(g_dgettext("gtk30", "_All Pages")));
}

TEST_F(HtmlPrintFrames, GiveThePrintablePageToOtherPrograms) {
    choose(1);
    // Asks the clipboard for its HTML form; the markup must be that of the page for paper, without
    // the dark colours of the screen.
    EXPECT_EQ(output("xclip -selection clipboard -o -t text/html"),
              "<html><body>20 µm, 90 °, α β Ω</body></html>");
}

TEST_F(HtmlPrintFrames, SaveThePrintablePageForAllReaders) {
    const TemporaryFolder folder;
    const String file = String((folder.path / "units.html").native());
    const auto save = [&](GtkDialog* dialog) {
        type(file.toUtf8());
        auto* const button = gtk_dialog_get_widget_for_response(dialog, GTK_RESPONSE_ACCEPT);
        EXPECT_TRUE(runUntil([&] { return gtk_widget_get_sensitive(button); }));
        gtk_button_clicked(GTK_BUTTON(button));
    };
    // The callback for the file dialog is set up when the menu closes, just before the chosen item
    // opens that dialog.
    pages->Bind(wxEVT_MENU_CLOSE, [&](wxMenuEvent&) { inNextNativeDialog(save); });
    choose(2);
    ASSERT_TRUE(quor::pathExists(file));
    // The option --encode sets the output only; for the input xmllint relies on the file. The
    // signs and Greek letters come back intact only if the file makes its encoding known.
    EXPECT_EQ(output("xmllint --html --encode UTF-8 --xpath string(//body) " + file), "20 µm, 90 °, α β Ω");
}

} // namespace
