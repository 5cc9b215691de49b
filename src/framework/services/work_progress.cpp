/*
 * Guards the message with a lock, since one thread may read the string while another replaces it;
 * the cancel flag is atomic and needs no lock.
 */
#include "framework/services/work_progress.h"

#include "framework/base/exception.h"

namespace quor {

void WorkProgress::setMessage(const String& text) {
    const std::scoped_lock guard(lock);
    currentMessage = text;
}

String WorkProgress::message() const {
    const std::scoped_lock guard(lock);
    return currentMessage;
}

void WorkProgress::throwIfCancelled() const {
    if (cancelled) throw OperationAbortedException();
}

} // namespace quor
