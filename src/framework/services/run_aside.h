#pragma once

#include <utility>

#include "framework/base/guarded_object.h"
#include "framework/base/message_delegate_server.h"
#include "platform/loose_thread.h"

namespace quor {

/// Runs work that waits for a disk on a thread of its own, and hands its result to the main thread, unless
/// the owner has gone by then. Nobody waits for that thread: the work owns all that it uses. It throws
/// nothing.
template <class Work, class Handler>
void runAside(const GuardedObject* owner, Work work, Handler handler) {
    platform::LooseThread::start(
        [owner = Guard(owner), work = std::move(work), handler = std::move(handler)]() mutable {
            MessageDelegateServer::instance().post(
                [owner, handler = std::move(handler), result = work()]() mutable {
                    if (owner.isAlive()) handler(std::move(result));
                });
        });
}

} // namespace quor
