#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include <wx/dataobj.h>
#include <wx/gdicmn.h>

#include "widgets/graphics/theme.h"

class wxColour;
class wxAcceleratorEntry;
class wxCursor;
class wxMenuItem;
class wxTextCtrl;
class wxWindow;

/// All calls that the program makes to GTK directly, without the toolkit.
namespace qwx::gtk {

/// Makes GTK use X11, also on Wayland desktops: docking, hints and notices need screen coordinates, which
/// only X11 has. Call it before the toolkit starts.
void useX11();

/// Makes GTK start with the dark variant of the desktop's theme. Otherwise GTK would read the light one
/// first, which would delay the start. Call it before the toolkit starts.
void startDark();

/// Makes GTK start without OpenGL while this object lives. Nothing is drawn with OpenGL, and loading its
/// drivers would delay the start.
class WithoutOpenGl {
  public:
    WithoutOpenGl();
    WithoutOpenGl(const WithoutOpenGl&) = delete;
    WithoutOpenGl& operator=(const WithoutOpenGl&) = delete;
    ~WithoutOpenGl();
};

/// Makes menus show the icons of their items, whatever the desktop's settings are.
void showMenuIcons();

/// Makes scroll bars stand beside the scrolled content and stay visible, whatever the desktop's settings are.
void showScrollBars();

/// Cuts off check boxes and scroll bars that get less room than they need. GTK would complain otherwise.
void allowNarrowControls();

/// Passes files that are dropped on a native text field to the window around it. Otherwise the field would
/// insert their addresses.
void letFilesThroughTexts();
/// Does the same for one text control of the toolkit, which has its own drop target.
void letFilesThrough(wxWindow& text);

/// Draws native controls in the dark or the light variant of the desktop's theme, or in the variant that the
/// desktop has chosen.
void useThemeVariant(ThemeMode mode);

/// Returns the desktop's scale of all texts in percent.
int textScalePercent();

/// Changes the look of native controls by a style sheet in CSS, which replaces the last one.
void setStyleSheet(const std::string& css);
/// Changes the look of one control by a style sheet, which overrides the toolkit's own.
void setStyleSheet(wxWindow& control, const std::string& css);

/// Sets the colour of a window's border of the style `wxBORDER_SIMPLE`. `colour` is called whenever the
/// border is drawn.
void setBorderColour(wxWindow& window, std::function<wxColour()> colour);

/// Shows a pale text at the end of a field of one line, if there is room beside the field's own text.
void setEndText(wxWindow& field, const std::string& utf8);

/// Paints a window with its children over a background, even if other windows cover it on the screen. A top
/// window is painted without its frame. Parts that the user has scrolled out of sight are left out.
wxBitmap paintWindow(wxWindow& window, const wxColour& background);
/// Returns a picture of an area of the screen, with the windows of all programs. Empty on a Wayland desktop,
/// which doesn't allow that.
wxBitmap copyScreen(const wxRect& area);
/// Returns where a window is on the screen, with its frame. The toolkit doesn't know that for the desktop's
/// dialogs.
wxRect screenArea(const wxWindow& window);
/// Returns once everything drawn so far, and all simulated input, has been sent to the display.
void syncDisplay();

struct PointerPicture {
    wxBitmap picture; ///< empty for an invisible pointer
    wxPoint hotSpot;  ///< the pixel of the picture that marks the pointer's position
};
PointerPicture pointerPicture(const wxCursor& cursor);

/// Allows or prevents the desktop's own tool tips.
void showNativeToolTips(bool shown);

/// True if the pointer is in the top window, and no other window covers it there.
bool isPointerIn(const wxWindow& topWindow);

/// Reports the formats in which the clipboard can be read, at once and whenever its contents change. Doesn't
/// wait for the program that owns the clipboard.
void watchClipboard(std::function<void(std::vector<wxDataFormat> formats)> changed);
/// Calls back once the program that owns the clipboard has answered, or at once if there is none.
void pingClipboard(std::function<void()> answered);
/// Calls back once the clipboard's text has arrived, and never if it has none.
void requestClipboardText(std::function<void(const char* utf8)> received);

/// Lets the user work with the window while a modal dialog is open.
void ignoreModalDialogs(wxWindow& window);
/// Makes the filters of the desktop's file dialog ignore case. `wildcard` is the text from which the filters
/// were made.
void matchFiltersInAnyCase(wxWindow& fileDialog, const wxString& wildcard);
/// Shows a shortcut with Tab beside the menu item. The toolkit leaves out shortcuts with that key.
void showTabShortcut(const wxMenuItem& item, const wxAcceleratorEntry& shortcut);
/// Returns where the open menu is on the screen, or the innermost of several.
std::optional<wxRect> openMenuArea();
/// True while the program handles a key, and not the mouse.
bool isHandlingKey();
/// Closes all open menus. Returns false when no menu is open.
bool closeOpenMenu();
/// True for a dialog of the desktop.
bool isNativeDialog(const wxWindow& window);
/// Ends a dialog of the desktop as its Cancel button would. Returns false for any other window.
bool cancelNativeDialog(wxWindow& dialog);

/// Takes the top window away from the window manager: it stands exactly where it is put, at once, and never
/// gets the keyboard's focus. Call it before the window is shown.
void bypassWindowManager(wxWindow& topWindow);
/// Keeps the top window's position while the toolkit waits for the size of the decorations. Call it after
/// `Show`.
void keepPositionUntilShown(wxWindow& topWindow);
/// Makes a modal dialog ignore keys until it is shown, such as the release of the key that has opened it.
void ignoreKeysUntilShown(wxWindow& topWindow);

/// Notes from now on when the user does something. The application calls it once, at its start.
void watchInput();
/// Forgets the last key or click, so that the next message doesn't count as its result. Call it in a command
/// after which the user types on.
void forgetInput();

/// Keep an object of this class while a message is open. If the user hasn't caused the message, keys are
/// ignored until the user stops typing. Otherwise somebody who is typing would close it unread.
class UnaskedMessage {
  public:
    UnaskedMessage();
    ~UnaskedMessage();
    static bool ignoresKeys();

  private:
    struct Typing;
    const std::unique_ptr<Typing> typing;
};

/// True if GTK handles the keys of the control itself, after the toolkit's events.
bool isNative(const wxWindow& control);
/// Calls back for each key that a native control doesn't use. If the callback returns false, the menus and
/// the window get the key. A second call for the same control changes nothing.
void whenKeyIsUnused(wxWindow& control, std::function<bool()> unused);

/// True if the top window has the keyboard. Null stands for any window of the program.
bool hasKeyboard(const wxWindow* topWindow = nullptr);

/// True if the control, or one inside it, has the keyboard whenever its top window is active.
bool holdsFocus(const wxWindow& control);
/// Gives the focus to the control, or to the first control inside that accepts the focus. Doesn't activate
/// the top window.
void holdFocus(wxWindow& control);

/// Gives the keyboard to a text field without selecting its text, as a click does.
void focusByClick(wxTextCtrl& text);

/// Puts the top window above all others without giving it the keyboard.
void raise(wxWindow& topWindow);

/// Sets how the pointer looks over the control. For a native label, the toolkit alone would also change the
/// pointer beside the label.
void setCursor(wxWindow& control, const wxCursor& cursor);

/// Calls back whenever the window is hidden, also when one of its parents is.
void whenHidden(wxWindow& window, std::function<void()> hidden);

/// Makes the wheel scroll the control's parent while the control doesn't have the focus.
void useWheelOnlyWithFocus(wxWindow& control);

/// Passes the mouse's clicks on to whatever lies behind the top window.
void letClicksThrough(wxWindow& window);

} // namespace qwx::gtk
