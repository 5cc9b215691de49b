#pragma once

#include <string_view>

#include <wx/event.h>
#include <wx/frame.h>
#include <wx/image.h>

#include "support/ui_thread.h"

/// The base of tests with windows. Each test has an open frame with the keyboard's focus, and sends it the
/// input that a user would: through the display server, so that focus, grabs and menus work as they do for
/// users.
///
/// Functions that send input return when the program has handled it. If the input is for a modal dialog, pass
/// it to `CallAfter` before `ShowModal`.
class WindowTest : public UiThread {
  public:
    WindowTest();
    ~WindowTest() override;

  protected:
    /// The test's window, with 800 x 600 units inside its borders. A single child fills it.
    wxFrame* const frame;

    /// Lays out the frame. Returns when all windows are drawn, and one of them has the keyboard.
    void settle();

    /// Returns the first window of a class inside of another one, or null.
    template <class Window>
    static Window* findIn(const wxWindow& parent) {
        for (wxWindow* const child : parent.GetChildren()) {
            if (auto* const found = dynamic_cast<Window*>(child)) return found;
            if (auto* const found = findIn<Window>(*child)) return found;
        }
        return nullptr;
    }

    void moveMouse(const wxWindow& window, wxPoint position);
    /// Clicks at a position in the window, by default in its middle. The modifiers are those of `press`.
    void click(const wxWindow& window, wxPoint position = wxDefaultPosition, int button = wxMOUSE_BTN_LEFT,
               int modifiers = wxMOD_NONE);
    void doubleClick(const wxWindow& window, wxPoint position = wxDefaultPosition);
    void drag(const wxWindow& window, wxPoint from, wxPoint to);
    /// Drags something that other programs could take, too, such as files. Meanwhile, the program is in an
    /// event loop of its own.
    void dragAndDrop(const wxWindow& source, wxPoint from, const wxWindow& target, wxPoint to);
    /// Like `drag`, but in two steps: the button stays down until `releaseMouse`.
    void holdMouse(const wxWindow& window, wxPoint from, wxPoint to);
    void releaseMouse();
    /// Turns the wheel over the middle of the window by this many notches. Negative numbers turn it towards
    /// the user.
    void turnWheel(const wxWindow& window, int notches);
    /// Presses a key of `wxKeyCode` or an ASCII character, with modifiers such as `wxMOD_CONTROL`.
    void press(int key, int modifiers = wxMOD_NONE);
    /// Types ASCII characters, one key after the other.
    void type(std::string_view text);
    /// Replaces the whole text of the edit that has the focus.
    void typeOver(std::string_view text);
    /// Clicks into the edit, and replaces its text.
    void typeOver(const wxWindow& edit, std::string_view text);

    /// Returns what the screen shows where the window is.
    wxImage picture(const wxWindow& window);
    /// Writes the picture to `pictures/NAME.png` in the build folder, for people to look at.
    void keepPicture(const wxWindow& window, std::string_view name);

  private:
    void waitForKeyboard();
    void waitUntilDrawn(const wxWindow& topWindow);
    void waitForInput(const std::function<bool()>& handled);
    void moveMouseTo(wxPoint onScreen);
};
