#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace platform {

struct RemoteValue;
using RemoteValues = std::vector<RemoteValue>;
/// Entries are in the order in which they were sent.
using RemoteDictionary = std::vector<std::pair<std::string, RemoteValue>>;

/// A value that programs send to each other. Texts are UTF-8. Paths of objects are texts, too. Numbers of 8
/// and 16 bits arrive as `int32_t`.
struct RemoteValue {
    std::variant<std::string, bool, int32_t, uint32_t, int64_t, uint64_t, double, RemoteValues,
                 RemoteDictionary>
        content;
};

/// A call by another program, which waits for the answer. Only the first answer is sent. If all copies of
/// this object are destroyed without an answer, the call fails.
class RemoteCall {
  public:
    /// The caller's unique name on the bus.
    const std::string& client() const;
    const RemoteValues& arguments() const;

    /// Answers the call. If a result doesn't have its declared type, throws a `std::bad_variant_access`.
    void answer(const RemoteValues& results = {}) const;
    /// Answers with an error, such as "org.example.Error.Busy".
    void fail(const std::string& error, const std::string& text) const;

  private:
    friend class RemoteObjects;
    struct State;

    explicit RemoteCall(std::shared_ptr<State> state) : state(std::move(state)) {}

    std::shared_ptr<State> state;
};

struct RemoteArgument {
    std::string type; ///< in the notation of D-Bus: "as" is a list of texts
    std::string name{};
};

/// An operation that other programs can call. If it throws an exception, the caller gets an error.
struct RemoteMethod {
    std::string name;
    std::vector<RemoteArgument> arguments;
    std::function<void(const RemoteCall&)> run;
    std::vector<RemoteArgument> results{};
    std::string help{};
};

/// A property of an object. Its value is the only result of `read`, and the only argument of `write`.
struct RemoteProperty {
    std::string name;
    std::string type;
    std::function<void(const RemoteCall&)> read;
    std::function<void(const RemoteCall&)> write{}; ///< empty when it can't be written
    std::string help{};
};

struct RemoteObject {
    std::string path;      ///< such as "/org/example/Program"
    std::string interface; ///< such as "org.freedesktop.Application"
    std::vector<RemoteMethod> methods;
    std::vector<RemoteProperty> properties{};
};

/// Offers objects to other programs under a name on the session's D-Bus, until this is destroyed. If another
/// program has the name, this program gets it later. Calls arrive in the event loop. Without a D-Bus, there
/// are no calls.
class RemoteObjects {
  public:
    /// Called when a client that has made calls leaves the bus.
    using ClientLeft = std::function<void(const std::string& client)>;

    RemoteObjects(const std::string& name, std::vector<RemoteObject> objects, ClientLeft clientLeft = {});
    RemoteObjects(const RemoteObjects&) = delete;
    RemoteObjects& operator=(const RemoteObjects&) = delete;
    ~RemoteObjects();

    void add(RemoteObject object);
    /// Removes an object, even while it is being called.
    void remove(const std::string& path);

  private:
    struct Bus;

    std::unique_ptr<Bus> bus;
};

/// Returns a description of the objects' interfaces, which the tools of D-Bus can read.
std::string describeInterfaces(const std::vector<RemoteObject>& objects);

// With an activation file, the session starts the program when another program calls its name on the bus.
// `command` is the program and its arguments. Failures throw a `std::system_error`.
void writeActivationFile(const std::string& name, const std::vector<std::string>& command);
void removeActivationFile(const std::string& name);

} // namespace platform
