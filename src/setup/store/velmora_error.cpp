/*
 * Builds exceptions from a session's last error. Text and code are read during construction, so
 * create one before further store calls can replace them.
 */
#include "setup/store/velmora_error.h"

#include "framework/base/translate.h"
#include "setup/store/session.h"

VelmoraError::VelmoraError(const Velmora5::Session& session)
    : Exception(quor::translate("Velmora Error: ") + session.lastErrorString()),
      errorCode(VM5_lastError(session.handle())) {}

VelmoraError::VelmoraError(const quor::String& context, const Velmora5::Session& session)
    : Exception(context + ": " + session.lastErrorString()), errorCode(VM5_lastError(session.handle())) {}
