#pragma once

#include <map>

#include <wx/timer.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include "app/automation/automation_interfaces.h"
#include "framework/base/guarded_object.h"

/// Lets other programs control this one over the session's D-Bus, under the name "QuorVarneth.Application".
/// All clients share the object "/QuorVarneth/Application". Calls also arrive while a dialog is open.
class AutomationServer final : public quor::GuardedObject {
  public:
    enum class Start {
        /// The user has started the program, and ends it.
        User,
        /// A client has started the program. The program ends after its last client has left.
        Bus,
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
    const wxWeakRef<wxWindow> window; ///< null when the window and its shell are gone
    Start start;
    std::map<std::string, Display::DriverFactoryPtr> clients; ///< with the display that each has selected
    std::map<std::string, ClientObject> objects;              ///< by their path
    unsigned lastNumber = 0;
    wxTimer end;
    std::unique_ptr<platform::RemoteObjects> bus;
};

// These functions register or unregister the program, and return its exit code. The session starts a
// registered program for its clients.
int registerAutomationServer();
int unregisterAutomationServer();
