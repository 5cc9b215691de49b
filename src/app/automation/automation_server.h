#pragma once

#include <map>

#include <wx/timer.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include "app/automation/automation_interfaces.h"
#include "framework/base/guarded_object.h"

/// Lets other programs drive this one by the session's D-Bus, under the name "QuorVarneth.Application". They
/// all share the object "/QuorVarneth/Application"; what it makes for one of them goes when that leaves the
/// bus.
///
/// Calls come through the event loop, and therefore also while a dialog is open.
class AutomationServer final : public quor::GuardedObject {
  public:
    enum class Start {
        User, ///< the program ends when its user says so
        Bus,  ///< it ends after its last client, unless that leaves unsaved changes in a visible window
    };

    AutomationServer(Shell& shell, Start start);
    ~AutomationServer() override;

  private:
    friend class AutomationCall;

    struct ClientObject {
        std::shared_ptr<AutomationObject> object;
        std::string client;
    };

    platform::RemoteObject publish(const std::string& path, const std::shared_ptr<AutomationObject>& object);
    void onClientLeft(const std::string& client);
    void endWhenIdle();
    void endProgram();
    void revoke();

    Shell& shell;
    const wxWeakRef<wxWindow> window; ///< the shell goes with it
    Start start;
    std::map<std::string, Display::DriverFactoryPtr> clients; ///< and the display that each has selected
    std::map<std::string, ClientObject> objects;              ///< by their path
    unsigned lastNumber = 0;
    wxTimer end;
    std::unique_ptr<platform::RemoteObjects> bus;
};

// Whether the user's session starts the program for its clients. Both tell on the console what they do, and
// answer the program's exit code.
int registerAutomationServer();
int unregisterAutomationServer();
