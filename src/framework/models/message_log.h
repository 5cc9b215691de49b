#pragma once

#include "framework/base/date_time.h"
#include "framework/base/log.h"
#include "framework/models/random_access_model.h"

/// A problem after which the work went on, such as a gauge that couldn't be loaded.
struct AppLogMessage {
    quor::logging::Level level;
    quor::String message;
    quor::DateTime time = quor::DateTime::localNow();
};

/// The columns time, type and message.
class AppLogMessageTraits : public quor::FieldTraitsColumns<AppLogMessage> {
  public:
    AppLogMessageTraits();
};

/// All messages since the program was started, the oldest first. Belongs to the UI thread.
class AppLogMessageList : public quor::DequeModel<AppLogMessage, AppLogMessageTraits> {
  public:
    quor::Signal<const AppLogMessage&> messageAdded;
};

AppLogMessageList& messageList();

/// Writes a message to the log's file and adds it to the list. Thread-safe.
void appLog(const AppLogMessage& message);
void appLogError(const quor::String& text);
void appLogWarning(const quor::String& text);
