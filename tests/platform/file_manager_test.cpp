#include "platform/file_manager.h"

#include <gio/gio.h>

#include <future>
#include <memory>
#include <string>
#include <thread>

#include <gtest/gtest.h>

namespace {

/// Acts as the desktop's file manager, on its own session bus.
class FileManagers : public testing::Test {
  protected:
    // This also points DBUS_SESSION_BUS_ADDRESS at the new bus, which is how the tested code gets
    // there.
    FileManagers() { g_test_dbus_up(bus); }
    ~FileManagers() override {
        if (thread.joinable()) {
            // Only a started thread has a loop to quit. Without this, join would wait forever, as
            // serve returns only after its loop ends.
            g_main_loop_quit(loop);
            thread.join();
        }
        g_test_dbus_stop(bus); // g_test_dbus_down would wait for the program's connection
        g_object_unref(bus);
    }

    void start() {
        std::promise<void> ready;
        thread = std::thread([&] { serve(ready); });
        // Returning earlier would let a call arrive before the name is owned. By now loop is set
        // too, which the destructor relies on.
        ready.get_future().wait();
    }

    std::string lastCall; ///< the method and its arguments

  private:
    void serve(std::promise<void>& ready) {
        GMainContext* const context = g_main_context_new();
        // GDBus delivers calls and name events to the context that is the thread's default at
        // registration. Without this they would go to the global context, which this thread
        // doesn't run.
        g_main_context_push_thread_default(context);
        loop = g_main_loop_new(context, false);
        GDBusConnection* const connection = g_dbus_connection_new_for_address_sync(
            g_test_dbus_get_bus_address(bus),
            GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                 G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
            nullptr, nullptr, nullptr);
        GDBusNodeInfo* const description = g_dbus_node_info_new_for_xml(
            "<node><interface name='org.freedesktop.FileManager1'><method name='ShowItemProperties'>"
            "<arg type='as' direction='in'/><arg type='s' direction='in'/></method></interface></node>",
            nullptr);
        const GDBusInterfaceVTable answers = {&FileManagers::answer, nullptr, nullptr, {}};
        g_dbus_connection_register_object(connection, "/org/freedesktop/FileManager1",
                                          description->interfaces[0], &answers, this, nullptr, nullptr);
        g_bus_own_name_on_connection(
            connection, "org.freedesktop.FileManager1", G_BUS_NAME_OWNER_FLAGS_NONE,
            [](GDBusConnection*, const char*, void* data) {
                static_cast<std::promise<void>*>(data)->set_value();
            },
            nullptr, &ready, nullptr);
        g_main_loop_run(loop);
        g_dbus_node_info_unref(description);
        g_object_unref(connection);
        g_main_loop_unref(loop);
        g_main_context_pop_thread_default(context);
        g_main_context_unref(context);
    }

    static void answer(GDBusConnection*, const char*, const char*, const char*, const char* method,
                       GVariant* arguments, GDBusMethodInvocation* call, void* data) {
        // g_variant_print returns memory that the caller must release with g_free. Passing false
        // leaves out type annotations, which keeps the expected text short.
        const std::unique_ptr<char, decltype(&g_free)> text(g_variant_print(arguments, false), g_free);
        static_cast<FileManagers*>(data)->lastCall = std::string(method) + text.get();
        // Null stands for an empty result, matching a method declared without output arguments.
        g_dbus_method_invocation_return_value(call, nullptr);
    }

    GTestDBus* const bus = g_test_dbus_new(G_TEST_DBUS_NONE);
    GMainLoop* loop = nullptr;
    std::thread thread;
};

TEST_F(FileManagers, ShowPropertiesOfFiles) {
    EXPECT_FALSE(platform::showFileProperties({"/a"})) << "no manager yet";
    start();
    EXPECT_TRUE(platform::showFileProperties({"/a b", "/caf\xe9"}));
    EXPECT_EQ(lastCall, "ShowItemProperties(['file:///a%20b', 'file:///caf%E9'], '')");
}

} // namespace
