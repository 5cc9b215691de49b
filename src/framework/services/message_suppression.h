#pragma once

#include "framework/base/string.h"

namespace quor {

/// As long as a thread has a MessageSuppression object, its message boxes aren't shown. They return "Cancel",
/// and store their text for automation.
class MessageSuppression {
  public:
    MessageSuppression();
    MessageSuppression(const MessageSuppression&) = delete;
    MessageSuppression& operator=(const MessageSuppression&) = delete;
    ~MessageSuppression();

    /// True if the messages of the calling thread are suppressed.
    static bool isActive();

    /// Returns the last text that wasn't shown, on any thread.
    static String lastMessage();
    static void setLastMessage(const String& text);
};

} // namespace quor
