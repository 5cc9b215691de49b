/*
 * Runs a GLib timeout once per start, and keeps its number in `source` while it is pending.
 */
#include "platform/loop_timer.h"

#include <glib.h>

#include "platform/loop_watch.h"

namespace platform {

void LoopTimer::start(std::chrono::milliseconds delay) {
    stop();
    source = g_timeout_add_full(G_PRIORITY_DEFAULT_IDLE, guint(delay.count()), onTime, this, nullptr);
}

void LoopTimer::stop() {
    if (const unsigned running = std::exchange(source, 0)) g_source_remove(running);
}

int LoopTimer::onTime(void* timer) {
    auto& self = *static_cast<LoopTimer*>(timer);
    // Cleared first, since GLib removes this timeout after the return, and the handler may call
    // `start` again.
    self.source = 0;
    // A copy, because the handler may destroy the timer along with the original.
    const std::function<void()> handler = self.handler;
    noteLoopWork(handler.target_type());
    handler();
    return G_SOURCE_REMOVE;
}

} // namespace platform
