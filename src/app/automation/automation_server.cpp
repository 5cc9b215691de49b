/*
 * Publishes objects on the session's bus, runs the calls that arrive, and ends a program that the
 * bus has started once its clients are gone. A call goes from the handler made in `publish`
 * through `serve` to the member's function, which takes its arguments from an AutomationCall and
 * may offer new objects to the caller. `clients` and `objects` record what belongs to a client
 * until `onClientLeft` clears it. The functions at the end need no running server: they write and
 * remove the files that make the program known.
 */
#include "app/automation/automation_server.h"

#include <algorithm>
#include <cstdlib>
#include <iostream>

#include "app/shell/shell.h"
#include "devices/tasks/driver_controller.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/modal_dialogs.h"

using quor::MessageSuppression;
using quor::String;
using quor::logging::Log;

namespace {

constexpr const char* busName = "QuorVarneth.Application";
constexpr const char* applicationPath = "/QuorVarneth/Application";
constexpr int patience = 2'000; // ms without clients until the program ends

/// The object by which clients control the program.
class ApplicationObject final : public AutomationObject {
  public:
    const AutomationInterface& interface() const override { return applicationInterface(); }
};

using Serve = std::function<void(const platform::RemoteCall&)>;

/// Describes an interface for the bus. `bind` turns a member's function into one that serves calls.
platform::RemoteObject describe(
    const AutomationInterface& interface,
    const std::function<Serve(const AutomationMember&, const AutomationMember::Run&)>& bind) {
    platform::RemoteObject description{.path = {}, .interface = interface.name, .methods = {}};
    for (const AutomationMember& member : interface.members) {
        // For a property, `run` is the getter, whose result also supplies the type. A getter must
        // therefore return a value, or `results[0]` wouldn't exist.
        const Serve run = bind(member, member.run);
        if (!member.isProperty)
            description.methods.push_back({member.name, member.arguments, run, member.results, member.help});
        else
            description.properties.push_back({member.name, member.results[0].type, run,
                                              member.write ? bind(member, member.write) : Serve(),
                                              member.help});
    }
    return description;
}

/// Runs a member's function, and sends its results or its error to the client.
void serve(const AutomationMember& member, const AutomationMember::Run& run, AutomationCall call,
           const platform::RemoteCall& client) {
    // Declared outside the try block so that suppression still lasts while the handler below reads
    // the last message.
    std::optional<MessageSuppression> suppression;
    if (member.suppressesMessages) suppression.emplace();
    try {
        // No results means that the function took an AutomationAnswer and replies later. Answering
        // here as well would send a second reply.
        if (const auto results = run(call)) client.answer(*results);
    } catch (...) {
        // An error without text borrows the last suppressed message, so the client learns what a
        // dialog would have said. An error with text goes the other way and becomes the last
        // message.
        AutomationError error = AutomationError::current();
        if (suppression && error.text().empty())
            error = AutomationError(error.kind(), MessageSuppression::lastMessage());
        else if (suppression)
            MessageSuppression::setLastMessage(error.text());
        AutomationAnswer(client).fail(error);
    }
}

} // namespace

Shell& AutomationCall::shell() const {
    // The reference to the shell can't show whether the shell still exists, so the weak pointer to
    // the window is checked first.
    if (!server.window) throw AutomationError(AutomationError::Kind::NoObject);
    return server.shell;
}

std::shared_ptr<AutomationObject> AutomationCall::find(const std::string& path) const {
    const auto found = server.objects.find(path);
    return found == server.objects.end() ? nullptr : found->second.object;
}

std::string AutomationCall::offer(const std::shared_ptr<AutomationObject>& object) const {
    if (!object) return "/";
    // The number only counts up and isn't given back on release: after "/QuorVarneth/Object1"
    // comes "/QuorVarneth/Object2", even if the first is gone. An old path thus doesn't lead to a
    // newer object.
    const std::string path = "/QuorVarneth/Object" + std::to_string(++server.lastNumber);
    server.objects[path] = {object, call.client()};
    server.bus->add(server.publish(path, object));
    return path;
}

void AutomationCall::releaseTarget() const {
    const auto found =
        std::ranges::find(server.objects, target, [](const auto& entry) { return entry.second.object; });
    // The application object is not in `objects`, so it can't be released this way.
    if (found == server.objects.end()) return;
    // The bus needs the path from the entry, so the entry is erased last. `target` keeps the
    // object itself alive until the call is over.
    server.bus->remove(found->first);
    server.objects.erase(found);
}

Display::DriverFactoryPtr& AutomationCall::selectedDisplay() const {
    // Refers to the slot in the map, so an assignment by the caller is remembered for this
    // client's later calls. The reference is valid until the client leaves.
    return server.clients[call.client()];
}

AutomationServer::AutomationServer(Shell& shell, Start start)
    : shell(shell), window(&shell.window), start(start) {
    constexpr int startPatience = 60'000; // ms; without a call by then, the program ends
    end.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { endWhenIdle(); });
    // Covers a client that starts the program but makes no call: nobody would leave the bus, so
    // this timer has to trigger the check.
    if (start == Start::Bus) end.StartOnce(startPatience);
    // Created last, as calls can arrive once the bus exists and need the other members.
    bus = std::make_unique<platform::RemoteObjects>(
        busName, std::vector{publish(applicationPath, std::make_shared<ApplicationObject>())},
        [this](const std::string& client) { onClientLeft(client); });
}

AutomationServer::~AutomationServer() {
    revoke();
}

platform::RemoteObject AutomationServer::publish(const std::string& path,
                                                 const std::shared_ptr<AutomationObject>& object) {
    const auto bind = [&](const AutomationMember& member, const AutomationMember::Run& run) -> Serve {
        // The handler outlives this function. It shares ownership of `object` and copies `run`,
        // but only refers to `member`, so the interface must stay in place.
        return [this, object, &member, run](const platform::RemoteCall& client) {
            // Records the caller as present. For a known client this changes nothing, so its
            // selected display is kept.
            clients.try_emplace(client.client());
            serve(member, run, AutomationCall(*this, object, client), client);
        };
    };
    platform::RemoteObject description = describe(object->interface(), bind);
    description.path = path;
    return description;
}

void AutomationServer::onClientLeft(const std::string& client) {
    clients.erase(client);
    std::erase_if(objects, [&](const auto& entry) {
        if (entry.second.client != client) return false;
        bus->remove(entry.first);
        return true;
    });
    // Starts even if other clients remain. With two clients, the check after the first departure
    // finds one left and does nothing; the second departure starts the timer again.
    if (start == Start::Bus) end.StartOnce(patience);
}

/// Ends the program if no client is left. Waits for tasks on displays. Leaves the program to the user if a
/// visible window has unsaved changes.
void AutomationServer::endWhenIdle() {
    if (start == Start::User || !clients.empty() || !window) return;
    const auto& setup = CurrentSetup::instance().get();
    // The change to `Start::User` is final: later departures don't start the timer any more.
    // Running tasks merely postpone the end, with a new check every 2000 ms.
    if (window->IsShown() && setup && setup->isModified())
        start = Start::User;
    else if (shell.devices.hasRunningTasks())
        end.StartOnce(patience);
    else
        endProgram();
}

/// Ends the program. Closes open dialogs first, so that the calls that have opened them return.
void AutomationServer::endProgram() {
    qwx::endModalDialogs(*window, [this] {
        // The bus goes before the window, so that no new call reaches a window that is closing.
        revoke();
        Log::writeInfo("Quitting application");
        // With true, handlers of the close event can't veto it.
        window->Close(true);
    });
}

void AutomationServer::revoke() {
    // Both `endProgram` and the destructor come here; the second time there is nothing left to
    // revoke or log.
    if (!bus) return;
    bus.reset();
    Log::writeInfo("Revoked COM class object");
}

namespace {

void say(const char* line) {
    std::cout << line << std::endl;
}

/// Runs a step and reports its outcome on the console. True if the step has failed.
bool fails(const std::function<void()>& step, const char* name) {
    try {
        step();
    } catch (const std::exception& error) {
        std::cerr << name << " failed!" << error.what() << std::endl;
        return true;
    }
    std::cout << name << " succeeded" << std::endl;
    return false;
}

/// Returns the path of the file that describes the interfaces for developers' tools.
String descriptionPath() {
    return quor::appendPath(quor::knownFolder(quor::ProgramFolder::SharedData),
                            String("dbus-1/interfaces/") + busName + ".xml");
}

void writeDescription() {
    // The description needs names, types and help but serves no calls, so the bound functions do
    // nothing.
    const auto bind = [](const AutomationMember&, const AutomationMember::Run&) -> Serve {
        return [](const platform::RemoteCall&) {};
    };
    std::vector<platform::RemoteObject> descriptions;
    for (const AutomationInterface* interface : automationInterfaces())
        descriptions.push_back(describe(*interface, bind));
    quor::createDirectories(quor::directoryOf(descriptionPath()));
    quor::writeFileBytes(descriptionPath(), platform::describeInterfaces(descriptions));
}

void removeDescription() {
    const String path = descriptionPath();
    // A missing file counts as success, so unregistering twice works. The exception is for a file
    // that exists and can't be deleted; `fails` reports it.
    if (quor::pathExists(path) && !quor::deleteFile(path))
        throw quor::Exception(quor::translate("\"%0\" can't be deleted.").arg(path));
}

} // namespace

int registerAutomationServer() {
    // Clears an earlier registration. Its exit code is ignored, so a failed removal doesn't
    // prevent the new registration.
    unregisterAutomationServer();
    say("Registering COM server...");
    const auto activate = [] {
        platform::writeActivationFile(busName, {quor::executablePath().toUtf8(), "embedding"});
    };
    // The second step is skipped if the first one fails, as `||` stops at the first true.
    return fails(activate, "ComRegisterServer") || fails(writeDescription, "ComRegisterTypeLib")
               ? EXIT_FAILURE
               : EXIT_SUCCESS;
}

int unregisterAutomationServer() {
    say("Unregistering COM server...");
    const auto deactivate = [] { platform::removeActivationFile(busName); };
    return fails(deactivate, "ComUnregisterServer") || fails(removeDescription, "ComUnRegisterTypeLib")
               ? EXIT_FAILURE
               : EXIT_SUCCESS;
}
