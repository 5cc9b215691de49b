#include "widgets/windows/app.h"

#include <algorithm>
#include <utility>

#include <wx/settings.h>
#include <wx/textctrl.h>
#include <wx/utils.h>

#include "framework/base/log.h"
#include "platform/loop_watch.h"
#include "widgets/desktop/clipboard_formats.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/scroll_bar_skin.h"

namespace qwx {

namespace {

bool takesScreenshots = false;
bool startsAgain = false;

} // namespace

App* App::instance() {
    return dynamic_cast<App*>(wxAppConsole::GetInstance());
}

void App::showError(const quor::String& message, wxWindow*) {
    quor::logging::Log::writeError(message);
}

App::TransientWindows& App::transientWindows() {
    static TransientWindows windows; // the newest first
    return windows;
}

void App::addTransientWindow(const quor::GuardedObject* owner, EventFilter filter) {
    removeTransientWindow(owner);
    auto& windows = transientWindows();
    windows.insert(windows.begin(), std::make_shared<const TransientWindow>(
                                        TransientWindow{quor::Guard(owner), owner, std::move(filter)}));
}

void App::removeTransientWindow(const quor::GuardedObject* owner) {
    std::erase_if(transientWindows(),
                  [&](const auto& window) { return window->owner == owner || !window->guard.isAlive(); });
}

int App::offerToTransientWindows(wxEvent& event) {
    auto& windows = transientWindows();
    if (windows.empty()) return Event_Skip;
    const auto offered = windows; // a copy, as filters may add and remove others
    for (const auto& window : offered) {
        if (!window->guard.isAlive() || std::ranges::find(windows, window) == windows.end()) continue;
        const int answer = window->filter(event);
        if (answer != Event_Skip) return answer;
    }
    return Event_Skip;
}

const quor::Signal<wxWindow*, wxWindow*>& App::focusChanged() {
    // Never destroyed, so that it outlives all windows.
    static const auto& signal = *new quor::Signal<wxWindow*, wxWindow*>;
    return signal;
}

void App::noteFocus(wxEvent& event) {
    if (event.GetEventType() == wxEVT_SET_FOCUS) {
        setFocused(wxDynamicCast(event.GetEventObject(), wxWindow));
    } else if (event.GetEventType() == wxEVT_KILL_FOCUS) {
        // Waits, as another window mostly gets the focus at once.
        CallAfter([this] {
            if (!wxWindow::FindFocus()) setFocused(nullptr);
        });
    }
}

void App::setFocused(wxWindow* window) {
    wxWindow* const last = focused;
    if (last == window) return;
    focused = window;
    focusChanged().emit(last, window);
}

namespace {

/// Returns the style sheet that overrides the desktop's theme for native controls.
std::string nativeStyleSheet() {
    // A check box that is measured during an animation would get too little room for its text.
    std::string css = "check, radio { transition: none; }\n";
    // Hides the selection of text fields without the focus, as they would look focused. Text views outside of
    // a scrolled window keep their selection: the toolkit reads its colour from them.
    css +=
        "entry:not(:focus) selection, scrolledwindow textview:not(:focus) text selection"
        " { background-color: transparent; color: transparent; }\n";
    // Themes draw only faint dots around the focused control.
    css += "* { outline-color: alpha(currentColor, 0.8); outline-style: solid; }\n";
    if (themeMode() != ThemeMode::Native) css += scrollBarStyleSheet();
    if (themeMode() == ThemeMode::Dark) css += "separator { background-color: rgba(255, 255, 255, 0.2); }\n";
    return css;
}

void logLongTurn(const platform::LoopTurn& turn) {
    quor::logging::Log::write(quor::logging::Level::Warning, "The windows didn't answer for ",
                              turn.duration.count(), " ms and worked for ", turn.processorTime.count(),
                              " of them: ", turn.work);
}

void noteWork(const wxEvent& event) {
    const wxObject* const receiver = event.GetEventObject();
    const auto* const window = dynamic_cast<const wxWindow*>(receiver);
    const wxWindow* const top = window ? wxGetTopLevelParent(const_cast<wxWindow*>(window)) : nullptr;
    platform::noteLoopWork(typeid(event), receiver ? &typeid(*receiver) : nullptr,
                           top && top != window ? &typeid(*top) : nullptr);
}

/// Adapts the program's own colours to a desktop that has turned dark or light.
void followDesktopTheme() {
    const bool isDark = wxSystemSettings::GetAppearance().IsDark();
    if (themeMode() == ThemeMode::Native || isDark == isDarkTheme()) return;
    setThemeMode(isDark ? ThemeMode::Dark : ThemeMode::Light);
    registerThemeColours();
    gtk::setStyleSheet(nativeStyleSheet());
}

/// Gives the focus to a clicked text field before the toolkit handles the click. Returns true if the field
/// that lost the focus has shown a message: the toolkit can't handle the click after that.
bool isClickOver(const wxEvent& event) {
    const wxEventType type = event.GetEventType();
    if (type != wxEVT_LEFT_DOWN && type != wxEVT_MIDDLE_DOWN && type != wxEVT_RIGHT_DOWN) return false;
    const wxWeakRef<wxTextCtrl> text(wxDynamicCast(event.GetEventObject(), wxTextCtrl));
    if (!text || text->HasFocus() || !text->CanAcceptFocus()) return false;
    const uint64_t turn = platform::loopTurnCount();
    gtk::focusByClick(*text);
    return !text || platform::loopTurnCount() != turn;
}

} // namespace

int App::FilterEvent(wxEvent& event) {
    noteWork(event);
    noteFocus(event);
    if (event.GetEventType() == wxEVT_SYS_COLOUR_CHANGED && event.GetEventObject() == GetTopWindow()) {
        followDesktopTheme();
        announceSystemColours();
    }
    const int answer = offerToTransientWindows(event);
    return answer == Event_Skip && isClickOver(event) ? int(Event_Processed) : answer;
}

bool App::Initialize(int& count, wxChar** arguments) {
    {
        const gtk::WithoutOpenGl start;
        if (!wxApp::Initialize(count, arguments)) return false;
    }
    platform::watchLoop(std::chrono::milliseconds(100), logLongTurn);
    gtk::watchInput();
    gtk::showMenuIcons();
    gtk::showScrollBars();
    gtk::allowNarrowControls();
    gtk::letFilesThroughTexts();
    gtk::setStyleSheet(nativeStyleSheet());
    setTextScale(gtk::textScalePercent());
    watchModalDialogs();
    ClipboardFormats::instance(); // asks now, so that the first menu offers to paste
    return true;
}

void App::useTheme(ThemeMode mode) {
    gtk::useThemeVariant(mode);
    // The desktop's theme may lack the variant. The program's own colours have to match what is there.
    if (mode != ThemeMode::Native)
        mode = wxSystemSettings::GetAppearance().IsDark() ? ThemeMode::Dark : ThemeMode::Light;
    setThemeMode(mode);
    gtk::setStyleSheet(nativeStyleSheet());
    announceSystemColours();
}

bool App::isTakingScreenshots() {
    return takesScreenshots;
}
void App::setTakingScreenshots(bool taking) {
    takesScreenshots = taking;
}

bool App::restart() {
    auto* application = instance();
    auto* window = application ? application->GetTopWindow() : nullptr;
    if (!window || !window->Close()) return false;
    startsAgain = true;
    return true;
}

int App::OnExit() {
    if (startsAgain) {
        std::vector<std::string> arguments;
        for (int index = 0; index < argc; ++index) arguments.push_back(argv[index].utf8_string());
        std::vector<const char*> command;
        for (const auto& argument : arguments) command.push_back(argument.c_str());
        command.push_back(nullptr);
        wxExecute(command.data(), wxEXEC_ASYNC | wxEXEC_MAKE_GROUP_LEADER);
    }
    return wxApp::OnExit();
}

} // namespace qwx
