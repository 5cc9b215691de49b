#pragma once

#include <memory>

#include "app/automation/automation_server.h"
#include "can/ports/protected_buses.h"
#include "framework/services/shutdown_checker.h"
#include "widgets/windows/app.h"

namespace qwx {
class SplashFrame;
}

/// The program while it runs: its main window, and what ends with it.
class App : public qwx::App {
  public:
    bool OnInit() override;
    int OnExit() override;
    /// Users can do nothing about it, and mostly notice nothing.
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
