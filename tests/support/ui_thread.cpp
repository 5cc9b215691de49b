#include "support/ui_thread.h"

#include <chrono>
#include <memory>
#include <stdexcept>

#include <wx/app.h>
#include <wx/apptrait.h>
#include <wx/evtloop.h>
#include <wx/init.h>

#include "platform/loop_watch.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr unsigned long longestDispatch = 10; // milliseconds

/// The address sanitizer slows everything down.
constexpr std::chrono::seconds patience(__has_feature(address_sanitizer) ? 60 : 20);

/// Makes the test fail when an assertion of the toolkit does. The toolkit itself would ask the user, and wait
/// forever.
void failTest(const wxString& file, int line, const wxString& function, const wxString& condition,
              const wxString& message) {
    // This assertion is expected: work that throws ends the event loop, and in a test none is running.
    if (function.IsSameAs(wxS("ScheduleExit"))) return;
    ADD_FAILURE_AT(file.utf8_str(), line)
        << function.utf8_str() << ": " << condition.utf8_str() << ' ' << message.utf8_str();
}

/// Starts the toolkit for the first test that needs it, and ends it before static objects are destroyed.
class Toolkit : public testing::Environment {
  public:
    void start() {
        if (loop) return;
        if (!wxInitialize()) {
            throw std::runtime_error(
                "The toolkit doesn't start. Tests with windows need a display: run them through ctest.");
        }
        wxSetAssertHandler(failTest);
        loop.reset(wxAppConsole::GetInstance()->GetTraits()->CreateEventLoop());
        wxEventLoopBase::SetActive(loop.get());
    }

    void TearDown() override {
        if (!loop) return;
        wxEventLoopBase::SetActive(nullptr);
        loop.reset();
        wxUninitialize();
    }

  private:
    std::unique_ptr<wxEventLoopBase> loop;
};

Toolkit* const toolkit = new Toolkit;
[[maybe_unused]] testing::Environment* const registered = testing::AddGlobalTestEnvironment(toolkit);

} // namespace

UiThread::UiThread() {
    toolkit->start();
}

UiThread::~UiThread() {
    wxAppConsole::GetInstance()->DeletePendingEvents();
}

void UiThread::runPosted() {
    auto* application = wxAppConsole::GetInstance();
    do {
        application->ProcessPendingEvents();
        // Newer versions of the toolkit keep exceptions of posted work until the event loop has ended.
        application->RethrowStoredException();
        wxIdleEvent nextTurn; // starts work that has posted itself again; no window gets this event
        application->ProcessEvent(nextTurn);
    } while (application->HasPendingEvents());
}

bool UiThread::runUntil(const std::function<bool()>& condition) {
    const struct Turns {
        Turns() { platform::leaveLoopTurn(); }
        ~Turns() { platform::leaveLoopTurn(); }
    } turnsOfTheLoopAlone;
    const auto end = Clock::now() + patience;
    while (true) {
        runPosted();
        if (condition()) return true;
        if (Clock::now() > end) return false;
        auto* loop = wxEventLoopBase::GetActive(); // a modal dialog has one of its own
        loop->DispatchTimeout(longestDispatch);
        loop->ProcessIdle();
    }
}
