#pragma once

#include <utility>

#include "framework/base/guarded_object.h"
#include "framework/base/message_delegate_server.h"
#include "platform/loose_thread.h"

namespace quor {

/// Runs `work` on a thread of its own, and then `handler` with its result on the main thread, unless the
/// owner is gone. Use this for work that waits for a disk. `work` must own everything that it uses, and must
/// not throw.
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
