#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace platform {

/// An operation that other programs of the session can call.
struct RemoteMethod {
    std::string name;
    /// The types of its arguments, each as D-Bus writes it: "as" is a list of texts.
    std::vector<std::string> arguments;
    /// Gets the texts of those arguments that are texts or lists of them, in their order.
    std::function<void(const std::vector<std::string>& texts)> run;
};

struct RemoteObject {
    std::string path;      ///< such as "/org/example/Program"
    std::string interface; ///< such as "org.freedesktop.Application"
    std::vector<RemoteMethod> methods;
};

/// Offers objects to other programs under a name on the session's D-Bus for as long as it lives. Where a
/// program has the name already, this one takes its place once that has ended. Calls come through the event
/// loop. Without a D-Bus, nobody calls.
class RemoteObjects {
  public:
    RemoteObjects(const std::string& name, std::vector<RemoteObject> objects);
    RemoteObjects(const RemoteObjects&) = delete;
    RemoteObjects& operator=(const RemoteObjects&) = delete;
    ~RemoteObjects();

  private:
    struct Bus;

    std::unique_ptr<Bus> bus;
};

} // namespace platform
