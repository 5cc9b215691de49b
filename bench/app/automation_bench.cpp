// Measures the calls of an automation client, and for comparison a ping of the bus. Needs a display, such as
// that of xvfb-run.

#include <filesystem>

#include <benchmark/benchmark.h>

#include "support/session_bus.h"
#include "support/temporary_folder.h"

namespace {

/// Starts the program with its own home and bus.
struct Server {
    Server() {
        // The folder of the running benchmark is taken from /proc/self/exe and only the file name
        // is swapped, so the program must lie beside the benchmark.
        const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth");
        for (const char* folder : {"XDG_CONFIG_HOME", "XDG_STATE_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            setenv(folder, home.path.c_str(), 1);
        // The single & sends the program to the background, so that the shell goes on to gdbus,
        // which waits until the name is on the bus.
        printedBy("'" + program.string() +
                  "' -embedding > /dev/null 2>&1 & gdbus wait --session QuorVarneth.Application");
        connection = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
    }

    // Members are made in this order before the constructor's body runs, so the folder and the bus
    // exist when the program starts.
    const TemporaryFolder home;
    const SessionBus bus;
    GDBusConnection* connection = nullptr;
};

void call(benchmark::State& state, const char* name, const char* path, const char* interface,
          const char* method, const char* arguments) {
    // The first call starts the server and later ones share it, so its start stays outside the
    // timed loop.
    static const Server server;
    for (auto _ : state) {
        // The call takes over the floating reference of the values, so they are made anew each
        // time and not released here.
        GVariant* const values = arguments ? g_variant_new_parsed(arguments) : nullptr;
        GVariant* const answer =
            g_dbus_connection_call_sync(server.connection, name, path, interface, method, values, nullptr,
                                        G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
        if (!answer) return state.SkipWithError("no answer");
        g_variant_unref(answer);
    }
}

BENCHMARK_CAPTURE(call, pingOfTheBus, "org.freedesktop.DBus", "/org/freedesktop/DBus",
                  "org.freedesktop.DBus.Peer", "Ping", nullptr);
BENCHMARK_CAPTURE(call, version, "QuorVarneth.Application", "/QuorVarneth/Application",
                  "org.freedesktop.DBus.Properties", "Get", "('QuorVarneth.IVarnApplication', 'Version')");

} // namespace
