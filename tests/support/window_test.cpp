#include "support/window_test.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include <X11/XKBlib.h>
#include <X11/extensions/XTest.h>
#include <gdk/gdkx.h>
#include <gtk/gtk.h>
#include <wx/filename.h>
#include <wx/stdpaths.h>

#include "platform/loop_watch.h"
#include "support/another_program.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/windows/app.h"

namespace {

class TestApp final : public qwx::App {
  public:
    void showError(const quor::String& message, wxWindow* parent) override {
        showErrorMessageBox(message, parent);
    }
    void showStatusText(const quor::String& text) override {
        auto* const window = dynamic_cast<wxFrame*>(GetTopWindow());
        if (window && window->GetStatusBar()) window->SetStatusText(text);
    }
};

wxAppConsole* createApplication() {
    return new TestApp;
}

/// Programs with this source run their tests in an application with windows.
const wxAppInitializer initializer(createApplication);

/// Counts the input that reached the program, to know when all that was sent has been handled.
class HandledInput {
  public:
    explicit HandledInput(bool isButtonDown = false)
        : isButtonDown(isButtonDown), hook(g_signal_add_emission_hook(signal(), 0, count, this, nullptr)) {}
    ~HandledInput() { g_signal_remove_emission_hook(signal(), hook); }

    bool isButtonDown;
    int releases = 0;
    std::atomic<wxPoint> pointer = wxDefaultPosition; ///< the last position of the mouse on the screen
    wxPoint entered = wxDefaultPosition;
    int notches = 0;

  private:
    static guint signal() { return g_signal_lookup("event", GTK_TYPE_WIDGET); }
    static gboolean count(GSignalInvocationHint*, guint, const GValue* values, void* self) {
        const auto* const event = static_cast<const GdkEvent*>(g_value_get_boxed(&values[1]));
        const auto type = event->type;
        auto* input = static_cast<HandledInput*>(self);
        // Each event goes to several widgets in turn, but has to be counted once. A key goes to its top-level
        // window first.
        const bool isKey = type == GDK_KEY_RELEASE && GTK_IS_WINDOW(g_value_get_object(&values[0]));
        if (type == GDK_BUTTON_PRESS) input->isButtonDown = true;
        if (isKey || (type == GDK_BUTTON_RELEASE && std::exchange(input->isButtonDown, false)))
            ++input->releases;
        if (type == GDK_MOTION_NOTIFY)
            input->pointer = wxPoint(int(event->motion.x_root), int(event->motion.y_root));
        if (type == GDK_ENTER_NOTIFY)
            input->entered = wxPoint(int(event->crossing.x_root), int(event->crossing.y_root));
        if (type == GDK_SCROLL) ++input->notches;
        return true;
    }

    const gulong hook;
};

wxPoint onScreen(const wxWindow& window, wxPoint position) {
    const auto size = window.GetSize();
    return window.ClientToScreen(position == wxDefaultPosition ? wxPoint(size.x / 2, size.y / 2) : position);
}

/// Returns a reference that notices when the window closes. That may happen while the mouse moves there, or
/// while the window is drawn.
wxWeakRef<wxWindow> guarded(const wxWindow& window) {
    return const_cast<wxWindow*>(&window);
}

/// Returns the display, to send input to it. The toolkit's own simulator isn't used, since it sleeps after
/// each key.
Display* display() {
    return GDK_DISPLAY_XDISPLAY(gdk_display_get_default());
}

// Input is held back until `waitForInput`, and then sent at once. Otherwise, on a busy machine, a pressed key
// would repeat itself.

void sendButton(int button, bool down) {
    XTestFakeButtonEvent(display(),
                         button == wxMOUSE_BTN_RIGHT    ? 3
                         : button == wxMOUSE_BTN_MIDDLE ? 2
                                                        : 1,
                         down, 0);
}

/// Turns the wheel by one notch, which is a click of a button of its own.
void sendNotch(bool towardsUser) {
    const int button = towardsUser ? 5 : 4;
    XTestFakeButtonEvent(display(), button, true, 0);
    XTestFakeButtonEvent(display(), button, false, 0);
}

void sendKey(KeyCode key, bool down) {
    XTestFakeKeyEvent(display(), key, down, 0);
}

KeySym keySymbol(int key) {
    static const std::map<int, KeySym> named{
        {WXK_BACK, GDK_KEY_BackSpace},
        {WXK_TAB, GDK_KEY_Tab},
        {WXK_RETURN, GDK_KEY_Return},
        {WXK_ESCAPE, GDK_KEY_Escape},
        {WXK_DELETE, GDK_KEY_Delete},
        {WXK_INSERT, GDK_KEY_Insert},
        {WXK_HOME, GDK_KEY_Home},
        {WXK_END, GDK_KEY_End},
        {WXK_PAGEUP, GDK_KEY_Page_Up},
        {WXK_LEFT, GDK_KEY_Left},
        {WXK_PAGEDOWN, GDK_KEY_Page_Down},
        {WXK_RIGHT, GDK_KEY_Right},
        {WXK_UP, GDK_KEY_Up},
        {WXK_DOWN, GDK_KEY_Down},
        {WXK_WINDOWS_MENU, GDK_KEY_Menu},
        {WXK_SHIFT, GDK_KEY_Shift_L},
        {WXK_CONTROL, GDK_KEY_Control_L},
        {WXK_ALT, GDK_KEY_Alt_L},
        {WXK_NUMPAD_ADD, GDK_KEY_KP_Add},
        {WXK_NUMPAD_SUBTRACT, GDK_KEY_KP_Subtract},
        {WXK_NUMPAD_ENTER, GDK_KEY_KP_Enter},
        {WXK_NUMPAD_HOME, GDK_KEY_KP_Home},
        {WXK_NUMPAD_END, GDK_KEY_KP_End},
    };
    if (const auto found = named.find(key); found != named.end()) return found->second;
    if (key >= WXK_F1 && key <= WXK_F12) return GDK_KEY_F1 + (key - WXK_F1);
    if (key >= ' ' && key <= '~') return key; // their symbols have the numbers of their characters
    throw std::invalid_argument("No key of the tests' keyboard has the code " + std::to_string(key));
}

std::vector<KeyCode> modifierKeys(int modifiers) {
    std::vector<KeyCode> keys;
    const auto hold = [&](KeySym modifier) { keys.push_back(XKeysymToKeycode(display(), modifier)); };
    if (modifiers & wxMOD_CONTROL) hold(GDK_KEY_Control_L);
    if (modifiers & wxMOD_ALT) hold(GDK_KEY_Alt_L);
    if (modifiers & wxMOD_SHIFT) hold(GDK_KEY_Shift_L);
    return keys;
}

/// Returns the keys to hold down, in this order, for a key with its modifiers.
std::vector<KeyCode> chord(int key, int modifiers) {
    const bool letterOfShortcut = modifiers != wxMOD_NONE && key >= 'A' && key <= 'Z';
    const auto symbol = keySymbol(letterOfShortcut ? key - 'A' + 'a' : key);
    const auto code = XKeysymToKeycode(display(), symbol);
    const bool shifted = XkbKeycodeToKeysym(display(), code, 0, 0) != symbol;
    auto keys = modifierKeys(shifted ? modifiers | wxMOD_SHIFT : modifiers);
    keys.push_back(code);
    return keys;
}

/// A question to the window manager, which gets each click before the program does, and answers only after
/// passing on all earlier clicks.
class ManagersAnswer {
  public:
    ManagersAnswer() {
        XEvent question{};
        question.xclient.type = ClientMessage;
        question.xclient.window = window;
        question.xclient.message_type = XInternAtom(display(), "_NET_REQUEST_FRAME_EXTENTS", false);
        question.xclient.format = 32;
        constexpr long toManager = SubstructureRedirectMask | SubstructureNotifyMask;
        XSendEvent(display(), DefaultRootWindow(display()), false, toManager, &question);
    }
    ManagersAnswer(const ManagersAnswer&) = delete;
    ManagersAnswer& operator=(const ManagersAnswer&) = delete;
    ~ManagersAnswer() { XDestroyWindow(display(), window); }

    bool hasCome() const {
        int count = 0;
        XFree(XListProperties(display(), window, &count));
        return count > 0;
    }

  private:
    const Window window = XCreateSimpleWindow(display(), DefaultRootWindow(display()), 0, 0, 1, 1, 0, 0, 0);
};

} // namespace

namespace {

/// Makes the test fail if the windows don't respond for too long: users would think that the program hangs.
/// Time in which the program only waits for a busy machine doesn't count.
void failOnLongTurn(const platform::LoopTurn& turn) {
    // The sanitizer slows everything down.
    constexpr std::chrono::seconds longest(__has_feature(address_sanitizer) ? 5 : 1);
    if (turn.processorTime > longest)
        ADD_FAILURE() << "The windows didn't answer for " << turn.processorTime.count()
                      << " ms: " << turn.work;
}

} // namespace

WindowTest::WindowTest() : frame(new wxFrame(nullptr, wxID_ANY, wxString::FromUTF8("Test"))) {
    // Pictures shouldn't show check boxes while they fade from one state to the next.
    g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
    platform::watchLoop(std::chrono::seconds(1), failOnLongTurn);
    frame->SetClientSize(800, 600);
    frame->Move(40, 40);
    frame->Show();
    EXPECT_TRUE(runUntil([this] { return frame->IsActive(); })) << "The test's window doesn't get the focus";
    settle();
}

WindowTest::~WindowTest() {
    frame->Hide(); // it may show members of the test that are already destroyed
    frame->Destroy();
    EXPECT_TRUE(runUntil([] { return wxTopLevelWindows.empty(); })) << "The test leaves a window open";
}

void WindowTest::settle() {
    frame->SendSizeEvent();
    runPosted();
    waitForKeyboard();
    std::vector<wxWeakRef<wxWindow>> windows;
    for (wxWindow* const each : wxTopLevelWindows) windows.emplace_back(each);
    for (const auto& each : windows)
        if (each && each->IsShown() && gtk_widget_get_realized(each->GetHandle())) waitUntilDrawn(*each);
}

/// Waits until a window has the keyboard. When a window closes, the window manager takes a moment to give the
/// keyboard to the one below, and keys that come meanwhile are lost. When two close at once, none may get it.
/// A user would then click on a window, and this function raises one.
void WindowTest::waitForKeyboard() {
    const auto hasKeyboard = [] {
        g_autoptr(GList) windows = gtk_window_list_toplevels();
        for (const GList* each = windows; each; each = each->next)
            if (gtk_window_is_active(GTK_WINDOW(each->data)) &&
                gtk_widget_get_visible(GTK_WIDGET(each->data)))
                return true;
        return AnotherProgram::isOpen();
    };
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    EXPECT_TRUE(runUntil([&] { return hasKeyboard() || std::chrono::steady_clock::now() > end; }));
    if (hasKeyboard()) return;
    wxWindow* top = nullptr;
    for (wxWindow* const each : wxTopLevelWindows)
        if (each->IsShown()) top = each;
    if (top) top->Raise();
    EXPECT_TRUE(runUntil(hasKeyboard)) << "No window has the keyboard";
}

void WindowTest::waitUntilDrawn(const wxWindow& topWindow) {
    const auto stays = guarded(topWindow); // the window may close by itself, as a notice does
    bool drawn = false;
    auto* clock = GDK_FRAME_CLOCK(g_object_ref(gtk_widget_get_frame_clock(topWindow.GetHandle())));
    g_signal_connect_swapped(clock, "after-paint", G_CALLBACK(+[](bool* done) { *done = true; }), &drawn);
    gdk_frame_clock_request_phase(clock, GDK_FRAME_CLOCK_PHASE_PAINT);
    bool wasVisible = false; // a new window is shown a little later
    const auto isGone = [&] {
        const bool isVisible = stays && gtk_widget_get_visible(stays->GetHandle());
        wasVisible = wasVisible || isVisible;
        return !stays || (wasVisible && !isVisible);
    };
    EXPECT_TRUE(runUntil([&] { return drawn || isGone(); }))
        << "The test's window isn't drawn: " << topWindow.GetName() << ' ' << topWindow.GetLabel();
    // This does nothing if the window has closed.
    g_signal_handlers_disconnect_by_data(clock, &drawn);
    g_object_unref(clock);
}

void WindowTest::waitForInput(const std::function<bool()>& handled) {
    // Some input doesn't reach any window of the program, such as the release of the key that has closed one.
    // So waiting has to end.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
    std::optional<ManagersAnswer> answer;
    const auto isLost = [&] {
        if (std::chrono::steady_clock::now() < end) return false;
        if (!answer) answer.emplace();
        return answer->hasCome();
    };
    XSync(display(), false); // sends all input now, however busy the machine is
    EXPECT_TRUE(runUntil(
        [&] { return (handled() || isLost()) && XPending(display()) == 0 && !gdk_events_pending(); }));
}

void WindowTest::moveMouse(const wxWindow& window, wxPoint position) {
    // Waits until the window is drawn, since its layout may still change.
    const auto target = guarded(window);
    const wxWindow* const top = wxGetTopLevelParent(target);
    if (top->IsShown() && !wxGetMouseState().LeftIsDown()) waitUntilDrawn(*top);
    if (target) moveMouseTo(onScreen(window, position));
}

void WindowTest::moveMouseTo(wxPoint target) {
    if (wxGetMousePosition() == target) return;
    const HandledInput input;
    XTestFakeMotionEvent(display(), -1, target.x, target.y, 0);
    // Events of earlier moves may still arrive, so the position has to match. A window that is entered may
    // get no event for the motion.
    waitForInput([&] { return input.pointer.load() == target || input.entered == target; });
}

void WindowTest::click(const wxWindow& window, wxPoint position, int button, int modifiers) {
    moveMouse(window, position);
    const auto keys = modifierKeys(modifiers);
    const HandledInput input;
    for (const KeyCode key : keys) sendKey(key, true);
    sendButton(button, true);
    sendButton(button, false);
    for (const KeyCode key : keys) sendKey(key, false);
    waitForInput([&] { return input.releases > static_cast<int>(keys.size()); });
}

/// Sends both clicks at once. On a busy machine, two single clicks would come too late after one another.
void WindowTest::doubleClick(const wxWindow& window, wxPoint position) {
    moveMouse(window, position);
    const HandledInput input;
    for (const bool down : {true, false, true, false}) sendButton(wxMOUSE_BTN_LEFT, down);
    for (const int click : {1, 2}) waitForInput([&] { return input.releases >= click; });
}

void WindowTest::drag(const wxWindow& window, wxPoint from, wxPoint to) {
    holdMouse(window, from, to);
    releaseMouse();
}

void WindowTest::dragAndDrop(const wxWindow& source, wxPoint from, const wxWindow& target, wxPoint to) {
    const auto sourceStays = guarded(source), targetStays = guarded(target);
    moveMouse(source, from);
    if (!sourceStays || !targetStays) return;
    const wxPoint start = onScreen(source, from), way = onScreen(target, to) - start;
    std::atomic<bool> isDone = false;
    const HandledInput input;
    // A pause between two movements blocks the connection to the display server. So another thread makes
    // them, with a connection of its own. After each movement, it waits until the program has followed, but
    // not forever: over some windows, the program gets no events.
    std::thread hand([&] {
        constexpr int steps = 10, mostPauses = 50;
        constexpr unsigned long pause = 20; // milliseconds
        Display* const server = XOpenDisplay(nullptr);
        XTestFakeButtonEvent(server, 1, true, 0);
        for (int step = 1; step <= steps; ++step) {
            const wxPoint place = start + way * step / steps;
            int pauses = 0;
            do {
                XTestFakeMotionEvent(server, -1, place.x, place.y, pause);
                XSync(server, false);
            } while (input.pointer.load() != place && ++pauses < mostPauses);
        }
        XTestFakeButtonEvent(server, 1, false, pause);
        XCloseDisplay(server);
        isDone = true;
    });
    EXPECT_TRUE(runUntil([&] { return isDone.load(); }));
    hand.join();
}

void WindowTest::holdMouse(const wxWindow& window, wxPoint from, wxPoint to) {
    const auto stays = guarded(window);
    moveMouse(window, from);
    const wxPoint way = stays ? onScreen(window, to) - onScreen(window, from) : wxPoint();
    const HandledInput input;
    sendButton(wxMOUSE_BTN_LEFT, true);
    waitForInput([&] { return input.isButtonDown; });
    // Moves in steps, since dragging starts only once the mouse has moved a little with the button down. Each
    // step begins where the pointer is, as with a hand: the window may move the pointer, or itself.
    for (int step = 1; step <= 4; ++step)
        moveMouseTo(wxGetMousePosition() + way * step / 4 - way * (step - 1) / 4);
}

void WindowTest::releaseMouse() {
    const HandledInput input(true);
    sendButton(wxMOUSE_BTN_LEFT, false);
    waitForInput([&] { return input.releases > 0; });
}

void WindowTest::turnWheel(const wxWindow& window, int notches) {
    moveMouse(window, wxDefaultPosition);
    const HandledInput input;
    for (int notch = 0; notch < std::abs(notches); ++notch) sendNotch(notches < 0);
    waitForInput([&] { return input.notches >= std::abs(notches); });
}

void WindowTest::press(int key, int modifiers) {
    waitForKeyboard();
    const auto keys = chord(key, modifiers);
    const HandledInput input;
    for (auto held = keys.begin(); held != keys.end(); ++held) sendKey(*held, true);
    for (auto held = keys.rbegin(); held != keys.rend(); ++held) sendKey(*held, false);
    waitForInput([&] { return input.releases >= static_cast<int>(keys.size()); });
}

void WindowTest::type(std::string_view text) {
    for (const char character : text) press(character);
}

void WindowTest::typeOver(std::string_view text) {
    press('A', wxMOD_CONTROL);
    type(text);
}

void WindowTest::typeOver(const wxWindow& edit, std::string_view text) {
    click(edit);
    typeOver(text);
}

wxImage WindowTest::picture(const wxWindow& window) {
    settle();
    waitUntilDrawn(*wxGetTopLevelParent(const_cast<wxWindow*>(&window)));
    const auto area = window.GetScreenRect();
    auto* screen = gdk_get_default_root_window();
    return wxBitmap(gdk_pixbuf_get_from_window(screen, area.x, area.y, area.width, area.height))
        .ConvertToImage();
}

void WindowTest::keepPicture(const wxWindow& window, std::string_view name) {
    wxFileName file(wxStandardPaths::Get().GetExecutablePath());
    file.RemoveLastDir();
    file.AppendDir(wxString::FromUTF8("pictures"));
    file.Mkdir(wxS_DIR_DEFAULT, wxPATH_MKDIR_FULL);
    file.SetFullName(wxString::FromUTF8(name.data(), name.size()) + wxString::FromUTF8(".png"));
    if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
    EXPECT_TRUE(picture(window).SaveFile(file.GetFullPath(), wxBITMAP_TYPE_PNG))
        << file.GetFullPath().utf8_string();
}
