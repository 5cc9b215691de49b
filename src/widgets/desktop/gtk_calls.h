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

/// All that the program asks of GTK itself, past the toolkit.
namespace qwx::gtk {

/// Keeps GTK on X11, on Wayland desktops too: docking, hints and notices need screen coordinates, which it
/// has only there. Call it before the toolkit starts.
void useX11();

/// GTK starts in the dark variant of the desktop's theme: reading a theme takes it longer than most of what
/// the program does at its start, and it would read both. Call it before the toolkit starts.
void startDark();

/// While it lives, GTK starts without OpenGL. Nothing is drawn with that, and its drivers take longer to load
/// than all else.
class WithoutOpenGl {
  public:
    WithoutOpenGl();
    WithoutOpenGl(const WithoutOpenGl&) = delete;
    WithoutOpenGl& operator=(const WithoutOpenGl&) = delete;
    ~WithoutOpenGl();
};

/// Menus show the icons of their items, whatever the desktop has chosen.
void showMenuIcons();

/// Scroll bars stand beside what they scroll and stay visible, whatever the desktop has chosen.
void showScrollBars();

/// Native controls that get less room than they need, such as before their window has its size, are cut off.
/// GTK would complain.
void allowNarrowControls();

/// Files that are dropped on a text go to the window around it, and their addresses don't get into the text.
void letFilesThroughTexts();
/// The same for a control of the toolkit's own, which has its drop target.
void letFilesThrough(wxWindow& text);

/// Draws native controls in the dark or the light variant of the desktop's theme, or in the one that the
/// desktop has chosen.
void useThemeVariant(ThemeMode mode);

/// By how much the desktop enlarges all texts.
int textScalePercent();

/// Changes how native controls look, by a style sheet in CSS that takes the last one's place. An empty one
/// takes it away.
void setStyleSheet(const std::string& css);
/// The same for one control, past what the toolkit decides about it.
void setStyleSheet(wxWindow& control, const std::string& css);

/// Gives a border of the style `wxBORDER_SIMPLE` a colour, which is asked whenever it is drawn.
void setBorderColour(wxWindow& window, std::function<wxColour()> colour);

/// Shows a text at the end of a field of one line, weaker than what stands in it, and only beside that.
void setEndText(wxWindow& field, const std::string& utf8);

/// The window, or what is inside a top window, with its children over a background, whether or not others
/// cover it on the screen. Parts that the user has scrolled out of sight are left out.
wxBitmap paintWindow(wxWindow& window, const wxColour& background);
/// What an area of the screen shows, whichever program has drawn it. Empty on a Wayland desktop, which shows
/// its screen to nobody.
wxBitmap copyScreen(const wxRect& area);
/// Where a window is on the screen, with its frame. The toolkit doesn't know it of the desktop's dialogs.
wxRect screenArea(const wxWindow& window);
/// Returns once all that was drawn so far, and the input that was simulated, is on its way.
void syncDisplay();

struct PointerPicture {
    wxBitmap picture; ///< empty for a pointer that isn't seen
    wxPoint hotSpot;  ///< what it points with, in pixels of the picture
};
PointerPicture pointerPicture(const wxCursor& cursor);

/// Whether the desktop's own tool tips come.
void showNativeToolTips(bool shown);

/// Whether the pointer is in the top window, and not in another one that covers it.
bool isPointerIn(const wxWindow& topWindow);

/// Tells the formats in which the clipboard can be read: now, and whenever its contents change. Nobody waits
/// for the program that owns them.
void watchClipboard(std::function<void(std::vector<wxDataFormat> formats)> changed);
/// Calls back once the program that owns the clipboard has shown that it runs, or there is none.
void pingClipboard(std::function<void()> answered);
/// Calls back with the clipboard's text, if it has one, as soon as that has come.
void requestClipboardText(std::function<void(const char* utf8)> received);

/// The window answers to the mouse although a modal dialog is open.
void ignoreModalDialogs(wxWindow& window);
/// The filters of a desktop's file dialog, which were made from this text, match as `quor::wildcardMatch`
/// does.
void matchFiltersInAnyCase(wxWindow& fileDialog, const wxString& wildcard);
/// Shows a shortcut with Tab beside the menu item. The toolkit shows all but those.
void showTabShortcut(const wxMenuItem& item, const wxAcceleratorEntry& shortcut);
/// Where the menu that is open stands on the screen: the innermost one, if a menu has opened others.
std::optional<wxRect> openMenuArea();
/// Whether the program is answering to a key, and not to the mouse.
bool isHandlingKey();
/// Closes the menu that is open, and those that have opened it, as Escape does. False when there is none.
bool closeOpenMenu();
/// Whether it is a dialog of the desktop.
bool isNativeDialog(const wxWindow& window);
/// Ends a dialog of the desktop as its Cancel button would. False for any other window.
bool cancelNativeDialog(wxWindow& dialog);

/// The top window stands exactly where it is put, at once, and never takes the keyboard's focus: no window
/// manager has a say in it. Call it before the window is shown.
void bypassWindowManager(wxWindow& topWindow);
/// Call it after `Show`. Where the toolkit first waits for the size of the decorations, as it does again
/// after each file dialog, the window would lose its position.
void keepPositionUntilShown(wxWindow& topWindow);
/// A modal dialog gets keys before the desktop has shown it, such as the end of the one that has opened it.
/// Its controls could not take them yet.
void ignoreKeysUntilShown(wxWindow& topWindow);

/// Notes from now on when the user does something. The application calls it once, at its start.
void watchInput();
/// Messages don't answer the last key or click any more. For a command after which the user types on.
void forgetInput();

/// For a message that opens while it lives. Who types elsewhere would close it unread: unless the user's own
/// key or click has led to it, keys do nothing until none has come for half a second.
class UnaskedMessage {
  public:
    UnaskedMessage();
    ~UnaskedMessage();
    static bool ignoresKeys();

  private:
    struct Typing;
    const std::unique_ptr<Typing> typing;
};

/// Whether GTK handles the keys of a control itself, after the toolkit's events.
bool isNative(const wxWindow& control);
/// Calls back with each key that a native control has no use for either. True ends the key there; otherwise
/// the menus and the window get it. A second call changes nothing.
void whenKeyIsUnused(wxWindow& control, std::function<bool()> unused);

/// Whether the keyboard is the top window's, or without one this program's.
bool hasKeyboard(const wxWindow* topWindow = nullptr);

/// Whether the control or one in it has the keyboard whenever its top window is active.
bool holdsFocus(const wxWindow& control);
/// Lets it, or the first one in it, have the keyboard then. Another top window that has it now keeps it.
void holdFocus(wxWindow& control);

/// Gives the keyboard to a text as a click does, which selects nothing.
void focusByClick(wxTextCtrl& text);

/// Puts the top window above all others, and leaves the keyboard's focus where it is.
void raise(wxWindow& topWindow);

/// The pointer's look over the control. The toolkit alone would give that of a native label to everything
/// beside the label, too.
void setCursor(wxWindow& control, const wxCursor& cursor);

/// Calls back whenever the window is hidden, also with what it stands in.
void whenHidden(wxWindow& window, std::function<void()> hidden);

/// While the native control hasn't the focus, the wheel over it scrolls what it stands in.
void useWheelOnlyWithFocus(wxWindow& control);

/// The mouse acts on what lies behind the top window.
void letClicksThrough(wxWindow& window);

} // namespace qwx::gtk
