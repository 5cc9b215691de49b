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
/// In the order in which it was sent.
using RemoteDictionary = std::vector<std::pair<std::string, RemoteValue>>;

/// What programs send to one another. Texts are UTF-8, paths of objects are texts too, and numbers of fewer
/// than 32 bits arrive as ones of 32.
struct RemoteValue {
    std::variant<std::string, bool, int32_t, uint32_t, int64_t, uint64_t, double, RemoteValues,
                 RemoteDictionary>
        content;
};

/// A call by another program, which waits for the answer. The first answer counts. A call that nobody holds
/// any more has failed.
class RemoteCall {
  public:
    /// The caller's own name on the bus. It is never given to another program.
    const std::string& client() const;
    const RemoteValues& arguments() const;

    /// Each result must fit its declared type, or a `std::bad_variant_access` is thrown and the call waits
    /// on.
    void answer(const RemoteValues& results = {}) const;
    /// The error has a name such as "org.example.Error.Busy".
    void fail(const std::string& error, const std::string& text) const;

  private:
    friend class RemoteObjects;
    struct State;

    explicit RemoteCall(std::shared_ptr<State> state) : state(std::move(state)) {}

    std::shared_ptr<State> state;
};

struct RemoteArgument {
    std::string type; ///< as D-Bus writes it: "as" is a list of texts
    std::string name{};
};

/// An operation that other programs can call. What it throws is its caller's error.
struct RemoteMethod {
    std::string name;
    std::vector<RemoteArgument> arguments;
    std::function<void(const RemoteCall&)> run;
    std::vector<RemoteArgument> results{};
    std::string help{};
};

/// Its value is the only result of reading and the only argument of writing.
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

/// Offers objects to other programs under a name on the session's D-Bus for as long as it lives. Where a
/// program has the name already, this one takes its place once that has ended. Calls come through the event
/// loop. Without a D-Bus, nobody calls.
class RemoteObjects {
  public:
    /// Tells which clients have left the bus, of those that have called something.
    using ClientLeft = std::function<void(const std::string& client)>;

    RemoteObjects(const std::string& name, std::vector<RemoteObject> objects, ClientLeft clientLeft = {});
    RemoteObjects(const RemoteObjects&) = delete;
    RemoteObjects& operator=(const RemoteObjects&) = delete;
    ~RemoteObjects();

    void add(RemoteObject object);
    /// It may be the one that is being called.
    void remove(const std::string& path);

  private:
    struct Bus;

    std::unique_ptr<Bus> bus;
};

/// The interfaces of the objects, as the tools of D-Bus read them.
std::string describeInterfaces(const std::vector<RemoteObject>& objects);

// Whether the user's session starts a program when somebody calls its name. The command is the program and
// its arguments. What can't be written or removed is a `std::system_error`.
void writeActivationFile(const std::string& name, const std::vector<std::string>& command);
void removeActivationFile(const std::string& name);

} // namespace platform
