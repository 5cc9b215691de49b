#include "support/window_test.h"

#include <chrono>

#include <gtk/gtk.h>
#include <wx/app.h>
#include <wx/dcmemory.h>
#include <wx/dcscreen.h>
#include <wx/filename.h>
#include <wx/stdpaths.h>
#include <wx/uiaction.h>

namespace {

wxAppConsole* createApplication() {
    return new wxApp;
}

/// Programs with this source run their tests in an application with windows.
const wxAppInitializer initializer(createApplication);

/// Counts the input that reached the program, to know when all that was sent has been handled.
class HandledInput {
  public:
    HandledInput() : hook(g_signal_add_emission_hook(signal(), 0, count, this, nullptr)) {}
    ~HandledInput() { g_signal_remove_emission_hook(signal(), hook); }

    int releases = 0;
    int motions = 0;

  private:
    static guint signal() { return g_signal_lookup("event", GTK_TYPE_WIDGET); }
    static gboolean count(GSignalInvocationHint*, guint, const GValue* values, void* self) {
        const auto type = static_cast<const GdkEvent*>(g_value_get_boxed(&values[1]))->type;
        auto* input = static_cast<HandledInput*>(self);
        if (type == GDK_BUTTON_RELEASE || type == GDK_KEY_RELEASE) ++input->releases;
        if (type == GDK_MOTION_NOTIFY || type == GDK_ENTER_NOTIFY) ++input->motions;
        return true;
    }

    const gulong hook;
};

wxPoint onScreen(const wxWindow& window, wxPoint position) {
    const auto size = window.GetSize();
    return window.ClientToScreen(position == wxDefaultPosition ? wxPoint(size.x / 2, size.y / 2) : position);
}

/// Input that no window of the program gets, such as the release of a key that closed the last one, isn't
/// waited for any longer than this.
auto giveUpAfter(std::chrono::milliseconds time) {
    return [end = std::chrono::steady_clock::now() + time] { return std::chrono::steady_clock::now() > end; };
}

} // namespace

WindowTest::WindowTest() : frame(new wxFrame(nullptr, wxID_ANY, wxString::FromUTF8("Test"))) {
    frame->SetClientSize(800, 600);
    frame->Move(40, 40);
    frame->Show();
    EXPECT_TRUE(runUntil([this] { return frame->IsActive(); })) << "The test's window doesn't get the focus";
    settle();
}

WindowTest::~WindowTest() {
    frame->Destroy();
    const auto givenUp = giveUpAfter(std::chrono::seconds(1));
    EXPECT_TRUE(runUntil([&] { return wxTopLevelWindows.empty() || givenUp(); }));
}

void WindowTest::settle() {
    frame->SendSizeEvent();
    runPosted();
    bool drawn = false;
    auto* clock = gtk_widget_get_frame_clock(frame->GetHandle());
    const auto connection =
        g_signal_connect_swapped(clock, "after-paint", G_CALLBACK(+[](bool* done) { *done = true; }), &drawn);
    gdk_frame_clock_request_phase(clock, GDK_FRAME_CLOCK_PHASE_PAINT);
    EXPECT_TRUE(runUntil([&] { return drawn; })) << "The test's window isn't drawn";
    g_signal_handler_disconnect(clock, connection);
}

void WindowTest::moveMouse(const wxWindow& window, wxPoint position) {
    const auto target = onScreen(window, position);
    if (wxGetMousePosition() == target) return;
    const HandledInput input;
    const auto givenUp = giveUpAfter(std::chrono::milliseconds(500));
    wxUIActionSimulator().MouseMove(target);
    std::ignore = runUntil([&] { return input.motions > 0 || givenUp(); });
}

void WindowTest::click(const wxWindow& window, wxPoint position, int button) {
    moveMouse(window, position);
    const HandledInput input;
    const auto givenUp = giveUpAfter(std::chrono::seconds(1));
    wxUIActionSimulator().MouseClick(button);
    std::ignore = runUntil([&] { return input.releases > 0 || givenUp(); });
}

void WindowTest::doubleClick(const wxWindow& window, wxPoint position) {
    click(window, position);
    click(window, position);
}

void WindowTest::drag(const wxWindow& window, wxPoint from, wxPoint to) {
    moveMouse(window, from);
    wxUIActionSimulator mouse;
    mouse.MouseDown();
    // Dragging starts only once the mouse has moved a little with the button down.
    for (int step = 1; step <= 4; ++step) moveMouse(window, from + (to - from) * step / 4);
    const HandledInput input;
    const auto givenUp = giveUpAfter(std::chrono::seconds(1));
    mouse.MouseUp();
    std::ignore = runUntil([&] { return input.releases > 0 || givenUp(); });
}

void WindowTest::press(int key, int modifiers) {
    const HandledInput input;
    const auto givenUp = giveUpAfter(std::chrono::seconds(1));
    wxUIActionSimulator().Char(key, modifiers);
    std::ignore = runUntil([&] { return input.releases > 0 || givenUp(); });
}

void WindowTest::type(std::string_view text) {
    for (const char character : text) press(character);
}

wxImage WindowTest::picture(const wxWindow& window) {
    settle();
    const auto area = window.GetScreenRect();
    wxScreenDC screen;
    wxBitmap bitmap(area.width, area.height, 24);
    wxMemoryDC target(bitmap);
    target.Blit(0, 0, area.width, area.height, &screen, area.x, area.y);
    target.SelectObject(wxNullBitmap);
    return bitmap.ConvertToImage();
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
