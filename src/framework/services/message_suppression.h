#pragma once

#include "framework/base/string.h"

namespace quor {

/// While a thread has one of these, its message boxes show nothing, answer "Cancel" and leave their text
/// here. Whoever drives the program from outside reads there why a call failed.
class MessageSuppression {
  public:
    /// The outermost one of a thread empties the last message.
    MessageSuppression();
    MessageSuppression(const MessageSuppression&) = delete;
    MessageSuppression& operator=(const MessageSuppression&) = delete;
    ~MessageSuppression();

    /// Whether the calling thread's messages are suppressed.
    static bool isActive();

    /// The last text that wasn't shown, of any thread.
    static String lastMessage();
    static void setLastMessage(const String& text);
};

} // namespace quor
