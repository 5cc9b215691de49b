// What a call by another program costs, beside the bus's own answer to a ping. Needs a display, such as that
// of xvfb-run.

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include <benchmark/benchmark.h>
#include <gio/gio.h>

#include "support/printed_by.h"

namespace {

/// The program, started with a home and a bus of its own; both end with this process.
GDBusConnection* connect() {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth").string();
    std::istringstream started(printedBy("dbus-daemon --session --fork --print-address"));
    std::string address;
    started >> address;
    setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    std::system(("home=$(mktemp -d); XDG_CONFIG_HOME=$home XDG_STATE_HOME=$home XDG_DATA_HOME=$home "
                 "XDG_CACHE_HOME=$home '" +
                 program + "' -embedding 2> /dev/null & gdbus wait --session QuorVarneth.Application")
                    .c_str());
    return g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
}

void call(benchmark::State& state, const char* name, const char* path, const char* interface,
          const char* method, const char* arguments) {
    static GDBusConnection* const connection = connect();
    for (auto _ : state) {
        GVariant* const values = arguments ? g_variant_new_parsed(arguments) : nullptr;
        GVariant* const answer =
            g_dbus_connection_call_sync(connection, name, path, interface, method, values, nullptr,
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
