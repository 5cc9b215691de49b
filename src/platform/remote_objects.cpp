#include "platform/remote_objects.h"

#include <algorithm>

#include <gio/gio.h>

namespace platform {

namespace {

/// Adds the texts that a value holds by itself or in a list.
void addTexts(GVariant* value, std::vector<std::string>& texts) {
    if (g_variant_is_of_type(value, G_VARIANT_TYPE_STRING)) {
        texts.emplace_back(g_variant_get_string(value, nullptr));
    } else if (g_variant_is_of_type(value, G_VARIANT_TYPE_STRING_ARRAY)) {
        GVariantIter iterator;
        g_variant_iter_init(&iterator, value);
        for (const char* text = nullptr; g_variant_iter_next(&iterator, "&s", &text);)
            texts.emplace_back(text);
    }
}

std::vector<std::string> textsOf(GVariant* arguments) {
    std::vector<std::string> texts;
    for (gsize index = 0; index < g_variant_n_children(arguments); ++index) {
        GVariant* const argument = g_variant_get_child_value(arguments, index);
        addTexts(argument, texts);
        g_variant_unref(argument);
    }
    return texts;
}

/// The description by which D-Bus checks calls.
std::string describe(const RemoteObject& object) {
    std::string xml = "<node><interface name='" + object.interface + "'>";
    for (const RemoteMethod& method : object.methods) {
        xml += "<method name='" + method.name + "'>";
        for (const std::string& type : method.arguments) xml += "<arg type='" + type + "' direction='in'/>";
        xml += "</method>";
    }
    return xml + "</interface></node>";
}

void onCall(GDBusConnection*, const char*, const char*, const char*, const char* name, GVariant* arguments,
            GDBusMethodInvocation* call, void* data) {
    const auto& methods = static_cast<const RemoteObject*>(data)->methods;
    const auto method = std::ranges::find(methods, name, &RemoteMethod::name);
    const std::vector<std::string> texts = textsOf(arguments);
    const auto run = method->run; // D-Bus passes on only what was described
    g_dbus_method_invocation_return_value(call, nullptr);
    run(texts);
}

} // namespace

struct RemoteObjects::Bus {
    std::vector<RemoteObject> objects;
    std::vector<guint> registrations;
    GDBusConnection* connection = nullptr;
    guint name = 0;

    static void onConnected(GDBusConnection* connection, const char*, void* data) {
        static_cast<Bus*>(data)->publish(connection);
    }

    void publish(GDBusConnection* session) {
        static constexpr GDBusInterfaceVTable table{onCall, nullptr, nullptr, {}};
        connection = G_DBUS_CONNECTION(g_object_ref(session));
        for (RemoteObject& object : objects) {
            GDBusNodeInfo* const node = g_dbus_node_info_new_for_xml(describe(object).c_str(), nullptr);
            registrations.push_back(g_dbus_connection_register_object(
                connection, object.path.c_str(), node->interfaces[0], &table, &object, nullptr, nullptr));
            g_dbus_node_info_unref(node);
        }
    }

    ~Bus() {
        g_bus_unown_name(name);
        if (!connection) return;
        for (const guint registration : registrations)
            g_dbus_connection_unregister_object(connection, registration);
        g_object_unref(connection);
    }
};

RemoteObjects::RemoteObjects(const std::string& name, std::vector<RemoteObject> objects)
    : bus(std::make_unique<Bus>()) {
    bus->objects = std::move(objects);
    bus->name = g_bus_own_name(G_BUS_TYPE_SESSION, name.c_str(), G_BUS_NAME_OWNER_FLAGS_NONE,
                               Bus::onConnected, nullptr, nullptr, bus.get(), nullptr);
}

RemoteObjects::~RemoteObjects() = default;

} // namespace platform
