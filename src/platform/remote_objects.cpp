/*
 * Offers objects on the session's D-Bus through GIO, and manages the files with which the bus
 * starts a program. A call arrives in `onCall`, `read` converts its arguments, and `run` hands
 * them to the object's function as a `RemoteCall`. The function can answer at once or keep the
 * call and answer later; `write` then converts the results to the declared types. `Bus` holds what
 * GIO's callbacks share. Objects that are added before the connection exists are only stored, and
 * `onConnected` publishes them.
 */
#include "platform/remote_objects.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include <gio/gio.h>

#include "platform/folders.h"
#include "platform/glib_pointer.h"
#include "platform/system_error.h"

namespace platform {

namespace {

constexpr const char* failure = "org.freedesktop.DBus.Error.Failed";

template <class Type>
RemoteValue integer(Type number) {
    // The braces reject narrowing, so this compiles only for types that always fit, such as a byte
    // or a uint16. 65535 stays 65535.
    return {int32_t{number}};
}

RemoteValues readAll(GVariant* container);

// Borrows `value` and copies its content. Containers call `readAll`, which calls this again for
// each child, so nesting can have any depth.
RemoteValue read(GVariant* value) {
    switch (g_variant_classify(value)) {
        case G_VARIANT_CLASS_BOOLEAN:
            return {bool(g_variant_get_boolean(value))};
        case G_VARIANT_CLASS_BYTE:
            return integer(g_variant_get_byte(value));
        case G_VARIANT_CLASS_INT16:
            return integer(g_variant_get_int16(value));
        case G_VARIANT_CLASS_UINT16:
            return integer(g_variant_get_uint16(value));
        case G_VARIANT_CLASS_INT32:
            return integer(g_variant_get_int32(value));
        case G_VARIANT_CLASS_UINT32:
            // Keeps its own type, since an int32 can't hold numbers above 2147483647.
            return {uint32_t{g_variant_get_uint32(value)}};
        case G_VARIANT_CLASS_INT64:
            return {int64_t{g_variant_get_int64(value)}};
        case G_VARIANT_CLASS_UINT64:
            return {uint64_t{g_variant_get_uint64(value)}};
        case G_VARIANT_CLASS_DOUBLE:
            return {g_variant_get_double(value)};
        case G_VARIANT_CLASS_STRING:
        case G_VARIANT_CLASS_OBJECT_PATH:
        case G_VARIANT_CLASS_SIGNATURE:
            return {std::string(g_variant_get_string(value, nullptr))};
        case G_VARIANT_CLASS_VARIANT:
            // Unpacks the variant, so callers see the value inside and not the wrapper. The
            // temporary pointer keeps that value alive until `read` returns.
            return read(GlibPointer<GVariant>(g_variant_get_variant(value)).get());
        default:
            break;
    }
    // Matches dictionaries with text as keys, even empty ones. Others become lists: the entries of
    // an "a{uv}" are lists of two values each.
    if (!g_variant_is_of_type(value, G_VARIANT_TYPE("a{s*}"))) return {readAll(value)};
    RemoteDictionary entries;
    for (gsize index = 0; index < g_variant_n_children(value); ++index) {
        const GlibPointer<GVariant> entry(g_variant_get_child_value(value, index));
        // An entry is a container with exactly two children, the key and the value.
        RemoteValues pair = readAll(entry.get());
        entries.emplace_back(std::get<std::string>(pair[0].content), std::move(pair[1]));
    }
    return {std::move(entries)};
}

RemoteValues readAll(GVariant* container) {
    RemoteValues values;
    // Types that `read` doesn't know and that contain nothing end up here and give an empty list.
    if (!g_variant_is_container(container)) return values;
    for (gsize index = 0; index < g_variant_n_children(container); ++index)
        values.push_back(read(GlibPointer<GVariant>(g_variant_get_child_value(container, index)).get()));
    return values;
}

GVariant* write(const RemoteValue& value, const std::string& type);

/// Replaces invalid UTF-8, since the bus disconnects programs that send it.
GVariant* writeText(const std::string& text) {
    // The variant takes over the string that `g_utf8_make_valid` allocates, so nothing is freed
    // here.
    return g_variant_new_take_string(g_utf8_make_valid(text.c_str(), -1));
}

const char* typeOf(const RemoteValue& value) {
    static constexpr const char* types[] = {"s", "b", "i", "u", "x", "t", "d", "av", "a{sv}"};
    // The index of the alternative picks the type, so this order must match the order of the
    // alternatives in `RemoteValue::content`.
    return types[value.content.index()];
}

GVariant* writeList(const RemoteValues& values, const std::string& elementType) {
    GVariantBuilder list;
    // The builder gets the full type in advance, so an empty list has the right type too.
    g_variant_builder_init(&list, G_VARIANT_TYPE(("a" + elementType).c_str()));
    // The builder takes over the floating reference of each new element.
    for (const RemoteValue& value : values) g_variant_builder_add_value(&list, write(value, elementType));
    return g_variant_builder_end(&list);
}

GVariant* writeDictionary(const RemoteDictionary& entries) {
    GVariantBuilder dictionary;
    g_variant_builder_init(&dictionary, G_VARIANT_TYPE_VARDICT);
    for (const auto& [name, value] : entries)
        g_variant_builder_add_value(&dictionary,
                                    g_variant_new_dict_entry(writeText(name), write(value, "v")));
    return g_variant_builder_end(&dictionary);
}

GVariant* write(const RemoteValue& value, const std::string& type) {
    // The declared type decides, not the value. If the value holds another alternative, `std::get`
    // throws, and nothing is converted silently.
    const auto& content = value.content;
    switch (type.front()) {
        case 'b':
            return g_variant_new_boolean(std::get<bool>(content));
        case 'i':
            return g_variant_new_int32(std::get<int32_t>(content));
        case 'u':
            return g_variant_new_uint32(std::get<uint32_t>(content));
        case 'x':
            return g_variant_new_int64(std::get<int64_t>(content));
        case 't':
            return g_variant_new_uint64(std::get<uint64_t>(content));
        case 'd':
            return g_variant_new_double(std::get<double>(content));
        case 'o':
            return g_variant_new_object_path(std::get<std::string>(content).c_str());
        case 'v':
            // Here the value chooses its own type: a uint32 of 7 is written as "u" and then
            // wrapped.
            return g_variant_new_variant(write(value, typeOf(value)));
        case 'a':
            // Removing the "a" leaves the type of the elements. For "aas", each element is written
            // as "as", and each of its elements as "s".
            return type == "a{sv}" ? writeDictionary(std::get<RemoteDictionary>(content))
                                   : writeList(std::get<RemoteValues>(content), type.substr(1));
        default:
            return writeText(std::get<std::string>(content));
    }
}

GVariant* writeResults(const RemoteValues& results, const std::vector<RemoteArgument>& declared) {
    std::vector<GVariant*> values;
    // Goes by the declaration: additional results are ignored, and `at` throws if one is missing.
    // Without declared results this makes the empty tuple that D-Bus expects.
    for (size_t index = 0; index < declared.size(); ++index)
        values.push_back(write(results.at(index), declared[index].type));
    return g_variant_new_tuple(values.data(), values.size());
}

std::string escape(const std::string& text) {
    return GlibPointer<char>(g_markup_escape_text(text.c_str(), -1)).get();
}

std::string describe(const std::string& help) {
    if (help.empty()) return {};
    return "<annotation name=\"org.gtk.GDBus.DocString\" value=\"" + escape(help) + "\"/>";
}

std::string describe(const std::vector<RemoteArgument>& arguments, const std::string& direction) {
    std::string xml;
    for (const RemoteArgument& argument : arguments) {
        xml += "<arg type=\"" + argument.type + "\" ";
        // D-Bus allows arguments without a name, so the attribute is left out.
        if (!argument.name.empty()) xml += "name=\"" + escape(argument.name) + "\" ";
        xml += "direction=\"" + direction + "\"/>";
    }
    return xml;
}

// Makes the description from which GIO checks incoming calls and which clients see when they
// inspect the object.
std::string describe(const RemoteObject& object) {
    std::string xml = "<interface name=\"" + object.interface + "\">\n";
    // Tells clients not to keep values, since nobody notifies them when a value changes.
    if (!object.properties.empty())
        xml += "  <annotation name=\"org.freedesktop.DBus.Property.EmitsChangedSignal\" value=\"false\"/>\n";
    for (const RemoteMethod& method : object.methods)
        xml += "  <method name=\"" + method.name + "\">" + describe(method.help) +
               describe(method.arguments, "in") + describe(method.results, "out") + "</method>\n";
    for (const RemoteProperty& property : object.properties)
        xml += "  <property name=\"" + property.name + "\" type=\"" + property.type + "\" access=\"" +
               (property.write ? "readwrite" : "read") + "\">" + describe(property.help) + "</property>\n";
    return xml + "</interface>\n";
}

} // namespace

// What the copies of one `RemoteCall` share. GIO's invocation is used up by its reply, so there
// must be exactly one: `isAnswered` prevents a second, and the destructor sends an error if there
// was none.
struct RemoteCall::State {
    using Answer = std::function<void(const RemoteValues&)>;
    using Fail = std::function<void(const std::string& error, const std::string& text)>;

    State(std::string client, RemoteValues arguments, Answer answer, Fail fail)
        : client(std::move(client)),
          arguments(std::move(arguments)),
          answer(std::move(answer)),
          fail(std::move(fail)) {}
    ~State() {
        // Runs when the last copy of the call is gone. Without this the client would wait until
        // its timeout.
        if (!isAnswered) fail(failure, "There is no answer");
    }

    const std::string client;
    const RemoteValues arguments;
    const Answer answer;
    const Fail fail;
    bool isAnswered = false;
};

const std::string& RemoteCall::client() const {
    return state->client;
}

const RemoteValues& RemoteCall::arguments() const {
    return state->arguments;
}

void RemoteCall::answer(const RemoteValues& results) const {
    if (state->isAnswered) return;
    state->answer(results);
    // Set only after success. If the results don't fit the declared types, the line above throws
    // before anything is sent, and `fail` can still reply.
    state->isAnswered = true;
}

void RemoteCall::fail(const std::string& error, const std::string& text) const {
    // Marks the call first, so later answers and the destructor do nothing.
    if (!std::exchange(state->isAnswered, true)) state->fail(error, text);
}

// GIO's callbacks get plain pointers to this object, so it must keep its address until its
// destructor has ended all registrations.
struct RemoteObjects::Bus {
    using Run = std::function<void(const RemoteCall&)>;

    /// An object that is offered. GIO keeps a pointer to it, so it must not move.
    struct Published {
        RemoteObject object;
        Bus& bus;
        // 0 while the object isn't registered; GIO doesn't use 0 for a registration.
        guint registration = 0;
    };

    // May be empty. Then no clients are watched.
    ClientLeft clientLeft;
    std::map<std::string, std::unique_ptr<Published>> objects; ///< by their path
    std::map<std::string, guint> clients;                      ///< with the number of each client's watch
    // Null until `onConnected` runs.
    GlibPointer<GDBusConnection> connection;
    guint name = 0;

    // GIO calls this when it has the connection but before it requests the name. So the objects
    // are there when clients first see the name.
    static void onConnected(GDBusConnection* connection, const char*, void* data) {
        Bus& bus = *static_cast<Bus*>(data);
        // GIO only lends the connection, so this takes a reference for `connection` to release.
        bus.connection.reset(G_DBUS_CONNECTION(g_object_ref(connection)));
        // The program must not end when the session's bus fails: the user may have unsaved work.
        g_dbus_connection_set_exit_on_close(connection, false);
        for (const auto& [path, published] : bus.objects) bus.publish(*published);
    }

    void publish(Published& published) {
        // Without functions for properties, GIO leaves them to `onCall`, which can answer later.
        static constexpr GDBusInterfaceVTable table{onCall, nullptr, nullptr, {}};
        // Describes just this object, so its interface is the node's first.
        GDBusNodeInfo* const node =
            g_dbus_node_info_new_for_xml(describeInterfaces({published.object}).c_str(), nullptr);
        published.registration =
            g_dbus_connection_register_object(connection.get(), published.object.path.c_str(),
                                              node->interfaces[0], &table, &published, nullptr, nullptr);
        // GIO keeps its own reference to the interface, so the node can go.
        g_dbus_node_info_unref(node);
    }

    // GIO has already compared the call with the published description and refused unknown methods
    // and properties. That is why the lookups here and in `callProperty` don't check for a missing
    // result.
    static void onCall(GDBusConnection*, const char* sender, const char*, const char*, const char* name,
                       GVariant* arguments, GDBusMethodInvocation* invocation, void* data) {
        const Published& published = *static_cast<const Published*>(data);
        published.bus.watch(sender);
        const RemoteObject& object = published.object;
        // Separates three kinds of calls. Get and Set have information about a property. GetAll
        // has none, but its interface is `org.freedesktop.DBus.Properties` instead of the object's
        // own. The rest are the object's methods.
        if (g_dbus_method_invocation_get_property_info(invocation))
            callProperty(object, name, readAll(arguments), sender, invocation);
        else if (g_strcmp0(g_dbus_method_invocation_get_interface_name(invocation), object.interface.c_str()))
            readProperties(object, sender, invocation);
        else
            callMethod(*std::ranges::find(object.methods, name, &RemoteMethod::name), readAll(arguments),
                       sender, invocation);
    }

    // The returned function uses up the invocation, so it may run only once, and not after an
    // answer. `RemoteCall::State` sees to that.
    static RemoteCall::State::Fail failureOf(GDBusMethodInvocation* invocation) {
        return [invocation](const std::string& error, const std::string& text) {
            const GlibPointer<char> valid(g_utf8_make_valid(text.c_str(), -1));
            g_dbus_method_invocation_return_dbus_error(invocation, error.c_str(), valid.get());
        };
    }

    static void callMethod(const RemoteMethod& method, RemoteValues arguments, const char* sender,
                           GDBusMethodInvocation* invocation) {
        // Copies the declared results, since the answer may come after the object was removed.
        const auto answer = [invocation, declared = method.results](const RemoteValues& results) {
            g_dbus_method_invocation_return_value(invocation, writeResults(results, declared));
        };
        run(method.run, RemoteCall(std::make_shared<RemoteCall::State>(sender, std::move(arguments), answer,
                                                                       failureOf(invocation))));
    }

    /// Reads or writes a property. The arguments are the interface, the property's name and, for writing, the
    /// new value.
    static void callProperty(const RemoteObject& object, const std::string& operation, RemoteValues arguments,
                             const char* sender, GDBusMethodInvocation* invocation) {
        const auto& name = std::get<std::string>(arguments[1].content);
        const RemoteProperty& property = *std::ranges::find(object.properties, name, &RemoteProperty::name);
        const bool writes = operation == "Set";
        const auto answer = [invocation, writes, type = property.type](const RemoteValues& results) {
            // Get returns the value wrapped in a variant. Set returns nothing, for which GIO takes
            // null, and so its results are ignored.
            GVariant* const value = writes ? nullptr : g_variant_new("(v)", write(results.at(0), type));
            g_dbus_method_invocation_return_value(invocation, value);
        };
        RemoteValues values;
        // `read` has already unpacked the variant around the new value, so the property's function
        // gets it directly.
        if (writes) values.push_back(std::move(arguments[2]));
        run(writes ? property.write : property.read,
            RemoteCall(std::make_shared<RemoteCall::State>(sender, std::move(values), answer,
                                                           failureOf(invocation))));
    }

    /// Sends the answer when all properties have been read or have failed.
    struct AllProperties {
        GDBusMethodInvocation* invocation;
        GVariantBuilder values{};

        explicit AllProperties(GDBusMethodInvocation* invocation) : invocation(invocation) {
            g_variant_builder_init(&values, G_VARIANT_TYPE_VARDICT);
        }
        // Each pending read holds a share of this object, so the destructor runs when the last one
        // has finished, in whatever order they do. `g_variant_new` also uses up the builder.
        ~AllProperties() {
            g_dbus_method_invocation_return_value(invocation, g_variant_new("(a{sv})", &values));
        }
    };

    /// Reads all properties, and leaves out those that fail.
    static void readProperties(const RemoteObject& object, const char* sender,
                               GDBusMethodInvocation* invocation) {
        // This share delays the reply until the loop ends, even if properties answer at once. It
        // also makes an object without properties reply with an empty dictionary.
        const auto all = std::make_shared<AllProperties>(invocation);
        // A copy, since the object may be removed meanwhile.
        const std::vector<RemoteProperty> properties = object.properties;
        for (const RemoteProperty& property : properties) {
            const auto answer = [all, name = property.name,
                                 type = property.type](const RemoteValues& results) {
                g_variant_builder_add(&all->values, "{sv}", name.c_str(), write(results.at(0), type));
            };
            // The failure function does nothing but hold a share of `all`. A failed property adds
            // no entry, and the others aren't affected.
            run(property.read, RemoteCall(std::make_shared<RemoteCall::State>(
                                   sender, RemoteValues(), answer, [all](const auto&, const auto&) {})));
        }
    }

    /// `function` is a copy, since the object may be removed meanwhile.
    static void run(Run function, const RemoteCall& call) { // NOLINT(performance-unnecessary-value-param)
        // Exceptions must not pass through GIO, which is C code. If the call was answered before
        // the exception, `fail` does nothing.
        try {
            function(call);
        } catch (const std::exception& error) {
            call.fail(failure, error.what());
        }
    }

    void watch(const std::string& client) {
        if (!clientLeft || clients.contains(client)) return;
        // If the client has left in the meantime, GIO still calls `onClientLeft`, from the main
        // loop.
        clients[client] =
            g_bus_watch_name_on_connection(connection.get(), client.c_str(), G_BUS_NAME_WATCHER_FLAGS_NONE,
                                           nullptr, onClientLeft, this, nullptr);
    }

    static void onClientLeft(GDBusConnection*, const char* client, void* data) {
        Bus& bus = *static_cast<Bus*>(data);
        const auto found = bus.clients.find(client);
        if (found == bus.clients.end()) return;
        // A copy, since `erase` destroys the original and the callback needs the name.
        const std::string left = found->first;
        g_bus_unwatch_name(found->second);
        bus.clients.erase(found);
        // Comes last, when the watch and its entry are already gone.
        bus.clientLeft(left);
    }

    void withdraw(const Published& published) const {
        // Without a registration there may be no connection either.
        if (published.registration)
            g_dbus_connection_unregister_object(connection.get(), published.registration);
    }

    ~Bus() {
        // The order of events matters: GIO has pointers to this bus and its objects, so its
        // callbacks must end before the members are destroyed.
        g_bus_unown_name(name);
        for (const auto& [client, watch] : clients) g_bus_unwatch_name(watch);
        for (const auto& [path, published] : objects) withdraw(*published);
    }
};

RemoteObjects::RemoteObjects(const std::string& name, std::vector<RemoteObject> objects,
                             ClientLeft clientLeft)
    : bus(std::make_unique<Bus>()) {
    bus->clientLeft = std::move(clientLeft);
    // There is no connection yet, so this only stores the objects.
    for (RemoteObject& object : objects) add(std::move(object));
    bus->name = g_bus_own_name(G_BUS_TYPE_SESSION, name.c_str(), G_BUS_NAME_OWNER_FLAGS_NONE,
                               Bus::onConnected, nullptr, nullptr, bus.get(), nullptr);
}

// Defined here because `unique_ptr` needs the complete `Bus` to delete it.
RemoteObjects::~RemoteObjects() = default;

void RemoteObjects::add(RemoteObject object) {
    // A copy, since `object` is moved away below.
    const std::string path = object.path;
    // Withdraws an earlier object at this path first. GIO refuses a second registration of the
    // same interface there.
    remove(path);
    auto& published = bus->objects[path];
    published = std::make_unique<Bus::Published>(std::move(object), *bus);
    if (bus->connection) bus->publish(*published);
}

void RemoteObjects::remove(const std::string& path) {
    const auto found = bus->objects.find(path);
    if (found == bus->objects.end()) return;
    // Must come before `erase`, since GIO has a pointer to the published object.
    bus->withdraw(*found->second);
    bus->objects.erase(found);
}

std::string describeInterfaces(const std::vector<RemoteObject>& objects) {
    std::string xml =
        "<!DOCTYPE node PUBLIC \"-//freedesktop//DTD D-BUS Object Introspection 1.0//EN\"\n"
        "  \"http://www.freedesktop.org/standards/dbus/1.0/introspect.dtd\">\n<node>\n";
    for (const RemoteObject& object : objects) xml += describe(object);
    return xml + "</node>\n";
}

namespace {

// For "org.example.App" this is "dbus-1/services/org.example.App.service" in the data folder,
// where the session's bus looks for such files.
std::filesystem::path activationPath(const std::string& name) {
    return dataFolder() / "dbus-1" / "services" / (name + ".service");
}

/// Makes the bus look for activation files. The bus doesn't notice a new folder by itself.
void tellBus() {
    const GlibPointer<GDBusConnection> connection(g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr));
    // Without a bus there is nobody to tell. A bus reads the folder when it starts.
    if (!connection) return;
    // Waits for the reply but ignores errors, since the file itself is already in place.
    const GlibPointer<GVariant> answer(g_dbus_connection_call_sync(
        connection.get(), "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus",
        "ReloadConfig", nullptr, nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));
}

} // namespace

void writeActivationFile(const std::string& name, const std::vector<std::string>& command) {
    std::string line;
    for (const std::string& word : command) {
        if (!line.empty()) line += ' ';
        // Quotes each word, since the bus splits the line as a shell does. The words "app" and "a
        // b" become 'app' 'a b', which are still two words.
        line += GlibPointer<char>(g_shell_quote(word.c_str())).get();
    }
    const GlibPointer<GKeyFile> content(g_key_file_new());
    g_key_file_set_string(content.get(), "D-BUS Service", "Name", name.c_str());
    g_key_file_set_string(content.get(), "D-BUS Service", "Exec", line.c_str());

    const std::filesystem::path path = activationPath(name);
    std::filesystem::create_directories(path.parent_path());
    GError* error = nullptr;
    if (!g_key_file_save_to_file(content.get(), path.c_str(), &error)) {
        // Frees the error when the exception leaves; the exception has its own copy of the
        // message. The code is EIO whatever the cause, so only the message tells the reason.
        const GlibPointer<GError> owned(error);
        throw std::system_error(EIO, std::generic_category(), owned->message);
    }
    tellBus();
}

void removeActivationFile(const std::string& name) {
    // `remove` returns false if there was no file, and then the bus has nothing to reload.
    if (std::filesystem::remove(activationPath(name))) tellBus();
}

} // namespace platform
