/*
 * Opens message boxes in each of their forms and checks the answer, icon, title, size and log
 * line. Depending on theme and content, a box is either a GTK dialog or a dialog of the toolkit,
 * and a test has to wait for the right kind with inNextNativeDialog or inNextDialog. That callback
 * is set up first, since the box blocks until it is answered. Under MessageSuppression nothing
 * opens, and the text is kept for lastMessage instead.
 */
#include "widgets/dialogs/message_box.h"

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/log_lines.h"
#include "framework/services/message_suppression.h"
#include "support/held_key.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

namespace {

using qwx::DialogButton;
using qwx::ThemeMode;

class MessageBoxes : public ModalDialogTest {
  protected:
    // The theme applies to the whole application, so it is reset here, which also happens when a
    // test ends early.
    ~MessageBoxes() override { qwx::App::useTheme(ThemeMode::Native); }

    // Takes the first picture among the direct children. An empty name means that there is a
    // picture widget without an icon, as with wxICON_NONE, while "no picture" means that there is
    // no such widget.
    static std::string iconOf(const wxWindow& dialog) {
        for (auto* child : dialog.GetChildren()) {
            if (auto* image = dynamic_cast<qwx::ImageWidget*>(child)) return image->icon().name().toUtf8();
        }
        return "no picture";
    }

    LogLines log;
};

TEST_F(MessageBoxes, AnswerWithTheButtonThatWasClicked) {
    const struct {
        long style;
        int id;
        const char* label;
    } buttons[] = {
        {wxYES, wxID_YES, "&Yes"},
        {wxOK, wxID_OK, "&OK"},
        {wxNO, wxID_NO, "&No"},
        {wxCANCEL, wxID_CANCEL, "&Cancel"},
        {wxAPPLY, wxID_APPLY, "&Apply"},
        {wxCLOSE, wxID_CLOSE, "&Close"},
        {wxHELP, wxID_HELP, "&Help"},
        {wxFORWARD, wxID_FORWARD, "&Forward"},
        {wxBACKWARD, wxID_BACKWARD, "&Back"},
        {wxRESET, wxID_RESET, "&Reset"},
        {wxMORE, wxID_MORE, "&More"},
        {wxSETUP, wxID_SETUP, "&Setup"},
    };
    // All twelve styles are combined, so each box shows every button and only the clicked one can
    // explain the answer. So many buttons give a dialog of the toolkit even in the light theme.
    long all = 0;
    for (const auto& button : buttons) all |= button.style;
    for (const auto mode : {ThemeMode::Light, ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        for (const auto& button : buttons) {
            inNextDialog([&](wxDialog& dialog) {
                auto* window = dialog.FindWindow(button.id);
                EXPECT_EQ(window->GetLabel().utf8_string(), button.label);
                click(*window);
            });
            EXPECT_EQ(AppMessageBox("Which one?", all, frame), button.id);
        }
    }
}

TEST_F(MessageBoxes, OfTheDesktopAnswerInTheSameWay) {
    qwx::App::useTheme(ThemeMode::Light);
    // In the light theme these short messages with common buttons appear as GTK dialogs. Return
    // takes the default button, which wxNO_DEFAULT moves from Yes to No, and a style that names
    // only an icon still gets an OK button.
    const struct {
        long style;
        int key;
        int answer;
    } cases[] = {
        {wxOK, WXK_RETURN, wxID_OK},
        {wxOK | wxCANCEL, WXK_ESCAPE, wxID_CANCEL},
        {wxYES_NO, WXK_RETURN, wxID_YES},
        {wxYES_NO | wxNO_DEFAULT, WXK_RETURN, wxID_NO},
        {wxYES_NO | wxCANCEL, WXK_ESCAPE, wxID_CANCEL},
        {wxICON_ERROR, WXK_RETURN, wxID_OK}, // a style without buttons
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.style);
        inNextNativeDialog([&](GtkDialog*) { press(entry.key); });
        EXPECT_EQ(AppMessageBox("Go on?", entry.style, frame), entry.answer);
        // The next box must not open before the frame is active again, or its key press could
        // reach the wrong window.
        ASSERT_TRUE(runUntil([this] { return frame->IsActive(); }));
    }
}

TEST_F(MessageBoxes, ThatNobodyAskedForStayOpenWhileSomebodyTypes) {
    qwx::App::useTheme(ThemeMode::Light);
    // Zero stands for a box that hasn't been answered yet.
    int answer = 0;
    wxTimer later;
    // A timer opens the box, so it isn't the result of anything the user did. Return is pressed
    // and released just before, and the sync makes sure that the display server has handled it. If
    // the box took that key, the answer would be wxID_OK instead of the wxID_CANCEL sent to it.
    later.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
        {
            const HeldKey enter(GDK_KEY_Return);
        }
        gdk_display_sync(gdk_display_get_default());
        answerNextNativeDialog(GTK_RESPONSE_CANCEL);
        answer = AppMessageBox("The file was not saved.", wxOK | wxCANCEL | wxICON_ERROR, frame);
    });
    later.StartOnce(1);
    ASSERT_TRUE(runUntil([&] { return answer != 0; }));
    EXPECT_EQ(answer, wxID_CANCEL) << "a key meant for another window has closed it";
}

TEST_F(MessageBoxes, TakeKeysAtOnceWhenTheUserClosesAWindow) {
    // Stays empty until the close handler has run, which keeps "not asked yet" apart from "no".
    std::optional<bool> ignoresKeys;
    frame->Bind(wxEVT_CLOSE_WINDOW, [&](wxCloseEvent& event) {
        // Keeps the frame alive, as the fixture still needs it.
        event.Veto();
        // The object has to exist while ignoresKeys is asked. Here a close request by the user is
        // being handled, so keys must count at once.
        const qwx::gtk::UnaskedMessage opening;
        ignoresKeys = qwx::gtk::UnaskedMessage::ignoresKeys();
    });
    const std::unique_ptr<GdkEvent, decltype(&gdk_event_free)> close(gdk_event_new(GDK_DELETE),
                                                                     gdk_event_free);
    // Freeing the event also releases its window, hence the extra reference. gdk_event_put queues
    // a copy, so the original can be freed at the end of the test.
    close->any.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(frame->GetHandle())));
    gdk_event_put(close.get());
    ASSERT_TRUE(runUntil([&] { return ignoresKeys.has_value(); }));
    EXPECT_FALSE(*ignoresKeys);
}

TEST_F(MessageBoxes, ShowAndLogTheKindOfTheirMessage) {
    qwx::App::useTheme(ThemeMode::Dark);
    // If both error and warning are set, the icon is that of the warning but the log says error.
    // Without an icon style, Yes and No together bring the question mark and a lone OK the info
    // sign.
    const struct {
        long style;
        const char* icon;
        const char* logged;
    } cases[] = {
        {wxOK | wxICON_WARNING, "warning.48x48.png", "<Warning> :AppMessageBox: Warning: a & b"},
        {wxOK | wxICON_ERROR, "error.48x48.png", "<Error> :AppMessageBox: Error: a & b"},
        {wxOK | wxICON_ERROR | wxICON_WARNING, "warning.48x48.png", "<Error> :AppMessageBox: Error: a & b"},
        {wxOK | wxICON_QUESTION, "question.48x48.png", "<Info> :AppMessageBox: Message: a & b"},
        {wxYES | wxICON_INFORMATION, "info.48x48.png", "<Info> :AppMessageBox: Message: a & b"},
        {wxOK | wxICON_AUTH_NEEDED, "lock.48x48.png", "<Info> :AppMessageBox: Message: a & b"},
        {wxYES | wxICON_NONE, "", "<Info> :AppMessageBox: Message: a & b"},
        {wxYES_NO, "question.48x48.png", "<Info> :AppMessageBox: Message: a & b"},
        {wxOK, "info.48x48.png", "<Info> :AppMessageBox: Message: a & b"},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.style);
        log.lines.clear();
        std::string icon;
        inNextDialog([&](wxDialog& dialog) {
            icon = iconOf(dialog);
            press(WXK_ESCAPE);
        });
        // Escape gives wxID_CANCEL even in boxes that have no Cancel button.
        EXPECT_EQ(AppMessageBox("a & b", entry.style, frame), wxID_CANCEL);
        EXPECT_EQ(icon, entry.icon);
        // Only the end of the line is compared, so whatever the log puts in front doesn't matter.
        EXPECT_THAT(log.lines.front(), testing::EndsWith(entry.logged));
    }
}

TEST_F(MessageBoxes, AreTitledWithTheProgramsName) {
    // The program's name is appended to a caption unless the caption already contains it, and
    // stands alone if the caption is empty.
    const std::pair<const char*, const char*> cases[] = {
        {"", "QUOR Varneth"},
        {"Import", "Import - QUOR Varneth"},
        {"About QUOR Varneth", "About QUOR Varneth"},
    };
    for (const auto& [caption, title] : cases) {
        inNextDialog([&, title = title](wxDialog& dialog) {
            EXPECT_EQ(dialog.GetTitle().utf8_string(), title);
            press(WXK_RETURN);
        });
        // A button may have any id and label of its own; Return chooses it here because it is the
        // default.
        EXPECT_EQ(AppCustomMessageBox("Done", {{7, "Fine", DialogButton::Default}}, frame, caption), 7);
    }
}

TEST_F(MessageBoxes, OfHundredsOfLinesFitOnTheScreen) {
    quor::String message;
    // Five hundred lines are too many for the screen. Such a box is a dialog of the toolkit in
    // both themes, and its OK button must remain within reach of a click.
    for (int line = 0; line < 500; ++line) message += "A channel has no input.\n";
    for (const auto mode : {ThemeMode::Light, ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        inNextDialog([&](wxDialog& dialog) {
            EXPECT_LT(dialog.GetSize().y, 700);
            keepPicture(dialog, mode == ThemeMode::Dark ? "long_message_dark" : "long_message_light");
            click(*dialog.FindWindow(wxID_OK));
        });
        EXPECT_EQ(AppMessageBox(message, wxOK | wxICON_ERROR, frame), wxID_OK);
    }
}

TEST_F(MessageBoxes, ShowNothingWhileSuppressed) {
    const quor::MessageSuppression suppression;
    // No input is prepared for these boxes, so one that did open would block the test.
    const std::pair<const char*, std::function<int()>> boxes[] = {
        {"plain", [] { return AppMessageBox("plain", wxYES_NO); }},
        {"custom", [] { return AppCustomMessageBox("custom", {{wxID_OK}}); }},
        {"detailed", [] { return AppDetailedMessageBox("detailed", "more", {{wxID_OK}}); }},
        {"warning", [] { return showAppMessageBox("warning", wxOK); }},
    };
    for (const auto& [text, show] : boxes) {
        // Every kind of box answers wxID_CANCEL while suppressed, even those that offer no such
        // button, and leaves no line in the log.
        EXPECT_EQ(show(), wxID_CANCEL);
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), text);
    }
    EXPECT_TRUE(log.lines.empty());
}

TEST_F(MessageBoxes, ShowDetailsThatCanBeRead) {
    for (const auto mode : {ThemeMode::Light, ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        for (const char* details : {"Line 1: unknown name\nLine 7: missing bracket", ""}) {
            inNextDialog([&](wxDialog& dialog) {
                // The final size arrives some time after the dialog is shown, so it is awaited
                // before the content is examined.
                EXPECT_TRUE(runUntil([&] { return dialog.GetSize() == wxSize(540, 320); }));
                const bool shown = dialog.FindWindow(wxString(L"text")) != nullptr;
                // Empty details must not leave an empty text field behind.
                EXPECT_EQ(shown, details[0] != 0);
                if (shown) {
                    keepPicture(dialog, mode == ThemeMode::Dark ? "details_dark" : "details_light");
                }
                press(WXK_RETURN);
            });
            EXPECT_EQ(AppDetailedMessageBox("Import failed\n\nTwo lines are wrong.", details,
                                            {{wxID_OK, {}, DialogButton::Default}}),
                      wxID_OK);
        }
    }
}

TEST_F(MessageBoxes, TellWhyACommandFailed) {
    // The reason would otherwise open a box and wait for an answer.
    const quor::MessageSuppression suppression;
    // The text of a standard exception is read as UTF-8, as the umlaut shows. A thrown value that
    // is no exception object carries no text, so a general phrase takes its place.
    const std::pair<std::function<void()>, const char*> commands[] = {
        {[] { throw quor::Exception("No such page"); }, "No such page"},
        {[] { throw std::runtime_error("Größe"); }, "Größe"},
        {[] { throw 1; }, "Unspecified Exception"},
    };
    for (const auto& [command, reason] : commands) {
        // The result tells whether the command threw: true for each of these three, false for the
        // empty command below.
        EXPECT_TRUE(runGuarded(frame, command));
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), reason);
    }
    EXPECT_FALSE(runGuarded(frame, [] {}));
}

} // namespace
