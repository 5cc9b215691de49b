#pragma once

#include <memory>

#include "app/automation/automation_server.h"
#include "can/ports/protected_buses.h"
#include "framework/services/shutdown_checker.h"
#include "widgets/windows/app.h"

namespace qwx {
class SplashFrame;
}

/// The application object: starts the program, opens its main window, and stops its services at the end.
class App : public qwx::App {
  public:
    bool OnInit() override;
    int OnExit() override;
    /// Writes a failed assertion to the log. Users aren't told, as they can do nothing about it.
    void OnAssertFailure(const wxChar* file, int line, const wxChar* function, const wxChar* condition,
                         const wxChar* message) override;

    void closeSplashScreen() override;
    void showStatusText(const quor::String& text) override;
    void showError(const quor::String& message, wxWindow* parent) override;

  private:
    bool start();
    void startLog();
    void readSettings();

    std::unique_ptr<quor::ShutdownChecker> shutdown;
    std::unique_ptr<ProtectedBusWatcher> protectedBuses;
    std::unique_ptr<AutomationServer> automation;
    quor::GuardedPtr<qwx::SplashFrame> splash;
};
