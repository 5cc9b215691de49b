#pragma once

#include <string_view>

#include <wx/event.h>
#include <wx/frame.h>
#include <wx/image.h>

#include "support/ui_thread.h"

/// The base of tests with windows. Each test has an open frame with the keyboard's focus, and sends it the
/// input that a user would: through the display server, so that focus, grabs and menus do what they do for
/// users.
///
/// Input returns when the program has handled it. While a modal dialog is open, `CallAfter` the input before
/// `ShowModal`.
class WindowTest : public UiThread {
  public:
    WindowTest();
    ~WindowTest() override;

  protected:
    /// 800 x 600 units inside its borders. A single child fills it.
    wxFrame* const frame;

    /// Lays the frame out and returns when what is due has been drawn in all windows, and one has the
    /// keyboard.
    void settle();

    /// The first window of a class inside of another one, or null.
    template <class Window>
    static Window* findIn(const wxWindow& parent) {
        for (wxWindow* const child : parent.GetChildren()) {
            if (auto* const found = dynamic_cast<Window*>(child)) return found;
            if (auto* const found = findIn<Window>(*child)) return found;
        }
        return nullptr;
    }

    void moveMouse(const wxWindow& window, wxPoint position);
    /// Clicks at a position in the window, without one in its middle. The modifiers are those of `press`.
    void click(const wxWindow& window, wxPoint position = wxDefaultPosition, int button = wxMOUSE_BTN_LEFT,
               int modifiers = wxMOD_NONE);
    void doubleClick(const wxWindow& window, wxPoint position = wxDefaultPosition);
    void drag(const wxWindow& window, wxPoint from, wxPoint to);
    /// Drags what other programs could take, too, such as files. The program is in a loop of its own
    /// meanwhile.
    void dragAndDrop(const wxWindow& source, wxPoint from, const wxWindow& target, wxPoint to);
    /// As `drag`, in two steps: the button stays down until it is let go.
    void holdMouse(const wxWindow& window, wxPoint from, wxPoint to);
    void releaseMouse();
    /// Turns the wheel over the middle of the window by so many notches, towards the user when negative.
    void turnWheel(const wxWindow& window, int notches);
    /// A key of `wxKeyCode` or an ASCII character, with `wxMOD_CONTROL` and its kin.
    void press(int key, int modifiers = wxMOD_NONE);
    /// ASCII characters, one key after the other.
    void type(std::string_view text);
    /// The same in place of all that the edit with the focus holds.
    void typeOver(std::string_view text);
    /// Clicks into the edit first.
    void typeOver(const wxWindow& edit, std::string_view text);

    /// What the screen shows where the window is.
    wxImage picture(const wxWindow& window);
    /// Writes the picture to `pictures/NAME.png` in the build folder, for people to look at.
    void keepPicture(const wxWindow& window, std::string_view name);

  private:
    void waitForKeyboard();
    void waitUntilDrawn(const wxWindow& topWindow);
    void waitForInput(const std::function<bool()>& handled);
    void moveMouseTo(wxPoint onScreen);
};
