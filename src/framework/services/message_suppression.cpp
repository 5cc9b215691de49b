#include "framework/services/message_suppression.h"

#include <mutex>

namespace quor {

namespace {

thread_local unsigned suppressions = 0;

std::mutex lastMessageLock;

String& lastSuppressedMessage() {
    static String message;
    return message;
}

} // namespace

MessageSuppression::MessageSuppression() {
    if (!isActive()) setLastMessage({});
    ++suppressions;
}

MessageSuppression::~MessageSuppression() {
    --suppressions;
}

bool MessageSuppression::isActive() {
    return suppressions > 0;
}

String MessageSuppression::lastMessage() {
    const std::scoped_lock guard(lastMessageLock);
    return lastSuppressedMessage();
}

void MessageSuppression::setLastMessage(const String& text) {
    const std::scoped_lock guard(lastMessageLock);
    lastSuppressedMessage() = text;
}

} // namespace quor
