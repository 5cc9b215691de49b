/*
 * Shows modal message boxes and returns the id of the pressed button. Two tables turn the
 * toolkit's style flags into buttons and an icon. AppMessageBox() leaves short texts with common
 * sets of buttons to the toolkit's own dialog, unless the theme is dark, and passes the rest to
 * AppCustomMessageBox(), which builds a CustomDialog. The check for suppression comes before the
 * log entry and before a window is made, so a suppressed message ends there with wxID_CANCEL.
 */
#include "widgets/dialogs/message_box.h"

#include <algorithm>
#include <iterator>

#include <wx/msgdlg.h>

#include "framework/base/log.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/message_suppression.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/custom_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/typed_text.h"

using quor::logging::Level;
using quor::logging::Log;
using qwx::DialogButton;

namespace {

struct StyleButton {
    long style;
    int id;
    long defaultStyle;      // the flag that makes it the default button; 0 for none
    const char* label = ""; // only for buttons without a stock label
};

// The order of the rows is the order in which the buttons reach the dialog. The flags are separate
// bits, so a style can pick several rows: wxYES_NO picks those of wxYES and wxNO.
constexpr StyleButton styleButtons[] = {
    {wxYES, wxID_YES, 0},
    {wxOK, wxID_OK, 0},
    {wxNO, wxID_NO, wxNO_DEFAULT},
    {wxCANCEL, wxID_CANCEL, wxCANCEL_DEFAULT},
    {wxAPPLY, wxID_APPLY, 0},
    {wxCLOSE, wxID_CLOSE, 0},
    {wxHELP, wxID_HELP, 0},
    {wxFORWARD, wxID_FORWARD, 0},
    {wxBACKWARD, wxID_BACKWARD, 0},
    {wxRESET, wxID_RESET, 0, "&Reset"},
    {wxMORE, wxID_MORE, 0, "&More"},
    {wxSETUP, wxID_SETUP, 0, "&Setup"},
};

// A null name stands for a box without an icon.
struct StyleIcon {
    long style;
    const char* name;
};

/// The first entry whose flag is in the style is used.
constexpr StyleIcon styleIcons[] = {
    {wxICON_WARNING, "warning.48x48"},   {wxICON_ERROR, "error.48x48"},
    {wxICON_QUESTION, "question.48x48"}, {wxICON_INFORMATION, "info.48x48"},
    {wxICON_AUTH_NEEDED, "lock.48x48"},  {wxICON_NONE, nullptr},
    {wxYES, "question.48x48"},           {0, "info.48x48"},
};

// Collects the rows whose flag is in the style. wxYES_NO | wxNO_DEFAULT gives a plain Yes and a
// default No. A default flag without its button has no effect, as that row is skipped.
std::vector<DialogButton> buttonsOf(long style) {
    std::vector<DialogButton> buttons;
    for (const auto& button : styleButtons) {
        if (!(style & button.style)) continue;
        const auto flags = style & button.defaultStyle ? DialogButton::Default : DialogButton::Plain;
        buttons.push_back({button.id, quor::translate(button.label), flags, wxALIGN_RIGHT});
    }
    return buttons;
}

qwx::Icon iconOf(long style) {
    // The last row has the flag 0, which passes this test for any style, so the search finds a row
    // and the result can be dereferenced. A style of just wxYES_NO gets the question mark, and
    // just wxOK gets the info icon.
    const auto* icon = std::ranges::find_if(
        styleIcons, [&](const auto& entry) { return (style & entry.style) == entry.style; });
    return icon->name ? FindThemedPng(icon->name) : qwx::Icon();
}

/// True if the desktop's own message box has these buttons.
bool isNativeStyle(long style) {
    long buttons = 0;
    // Icon and default flags drop out here, so they don't influence the choice of the box.
    for (const auto& button : styleButtons) buttons |= style & button.style;
    // Help may join any of the sets below: wxOK | wxHELP is treated as wxOK.
    buttons &= ~wxHELP;
    const long sets[] = {wxOK, wxOK | wxCANCEL, wxYES_NO, wxYES_NO | wxCANCEL};
    return std::ranges::find(sets, buttons) != std::end(sets);
}

/// True if messages are suppressed. The message is kept then.
bool isSuppressed(const quor::String& message) {
    if (!quor::MessageSuppression::isActive()) return false;
    quor::MessageSuppression::setLastMessage(message);
    return true;
}

void logMessage(const quor::String& message, long style) {
    if (style & wxICON_ERROR) {
        Log::write(Level::Error, "AppMessageBox: Error: ", message);
    } else if (style & wxICON_WARNING) {
        Log::write(Level::Warning, "AppMessageBox: Warning: ", message);
    } else {
        Log::write(Level::Info, "AppMessageBox: Message: ", message);
    }
}

// An empty caption gives the program's title alone, "Export" gives "Export - " and the title, and
// a caption that contains the title stays as it is.
quor::String titleFor(const quor::String& caption) {
    const quor::String program = quor::product::title;
    if (caption.empty()) return program;
    return caption.Contains(program) ? caption : caption + " - " + program;
}

} // namespace

int AppMessageBox(const quor::String& message, long style, wxWindow* parent) {
    // Fewer than two buttons leave the user no choice. This runs before the check for suppression,
    // so it also applies to messages that aren't shown, and to a style without buttons, which gets
    // its OK below.
    if (style & (wxICON_WARNING | wxICON_ERROR) && buttonsOf(style).size() < 2) qwx::noteRefusal();
    if (isSuppressed(message)) return wxID_CANCEL;
    logMessage(message, style);
    // A style may consist of an icon flag alone. Without this, the custom box would open with no
    // button.
    if (buttonsOf(style).empty()) style |= wxOK;
    if (qwx::isDarkTheme() || !isNativeStyle(style) || qwx::CustomDialog::isLongMessage(message)) {
        return AppCustomMessageBox(message, iconOf(style), buttonsOf(style), parent, quor::product::title);
    }
    qwx::App::instance()->closeSplashScreen();
    // Has to live until ShowModal() returns, so it is a named local and not a temporary.
    const qwx::gtk::UnaskedMessage opening;
    return wxMessageDialog(parent, message, quor::String(quor::product::title), style).ShowModal();
}

int AppCustomMessageBox(const quor::String& message, const qwx::Icon& icon,
                        const std::vector<DialogButton>& buttons, wxWindow* parent,
                        const quor::String& caption) {
    // Callers also come here directly, not just through AppMessageBox(), so the check is needed
    // here too.
    if (isSuppressed(message)) return wxID_CANCEL;
    Log::writeInfo("AppCustomMessageBox: ", caption, ": ", message);
    qwx::CustomDialog dialog(parent, titleFor(caption), message);
    dialog.setMessageBoxStyle();
    dialog.setIcon(icon);
    dialog.addButtons(buttons);
    const qwx::gtk::UnaskedMessage opening;
    return dialog.ShowModal();
}

int AppCustomMessageBox(const quor::String& message, const std::vector<DialogButton>& buttons,
                        wxWindow* parent, const quor::String& caption) {
    return AppCustomMessageBox(message, qwx::CustomDialog::artIcon(wxICON_QUESTION), buttons, parent,
                               caption);
}

int AppDetailedMessageBox(const quor::String& message, const quor::String& details,
                          const std::vector<DialogButton>& buttons) {
    if (isSuppressed(message)) return wxID_CANCEL;
    Log::writeInfo("AppDetailedMessageBox: ", message);
    qwx::CustomDialog dialog(nullptr, quor::product::title, message);
    dialog.setIcon(qwx::CustomDialog::artIcon(wxICON_ERROR));
    // Without details the box has just the message, the icon and the buttons.
    if (!details.empty()) {
        dialog.addRow(1);
        const int style = wxRE_MULTILINE | wxRE_READONLY;
        dialog.addWindow(new qwx::RichTextEdit(&dialog, details, style), 1, wxEXPAND | wxALL, 5);
    }
    dialog.addButtons(buttons);
    // Keeps the fixed size of the next line when the box is shown; long details scroll inside it.
    dialog.setFitOnShow(false);
    dialog.SetSize(540, 320);
    const qwx::gtk::UnaskedMessage opening;
    return dialog.ShowModal();
}

// The warning row comes first in styleIcons, so a custom box shows that sign even if the style
// names another icon as well.
int showAppMessageBox(const quor::String& message, long style, wxWindow* parent) {
    return AppMessageBox(message, style | wxICON_WARNING, parent);
}

void showErrorMessageBox(const quor::String& message, wxWindow* parent) {
    AppMessageBox(message, wxOK | wxICON_ERROR, parent);
}
