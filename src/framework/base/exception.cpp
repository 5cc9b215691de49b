#include "framework/base/exception.h"

#include <cstring>

#include <curl/curl.h>

#include "framework/base/log.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

constexpr int lastHttpError = 12500;

String httpErrorText(int code) {
    const char* text = curl_easy_strerror(static_cast<CURLcode>(code - firstHttpError));
    if (std::strcmp(text, "Unknown error") == 0) return translate("HTTP Error: %0").arg(code);
    return text;
}

} // namespace

Exception::Exception(const String& message) : std::runtime_error(message.toUtf8()), text(message) {
    writeToLog();
}

void Exception::appendMessage(const String& addition) {
    text += addition;
    writeToLog();
}

void Exception::writeToLog() const {
    logging::Log::writeError("quor::Exception: ", text);
}

SystemException::SystemException(const String& message, int code)
    : Exception(message + "\r\n\r\n" + systemErrorText(code)), errorCode(code) {}

String systemErrorText(int code) {
    if (code >= firstHttpError && code <= lastHttpError) return httpErrorText(code);
    if (!strerrordesc_np(code)) return translate("System Error: %0").arg(code);
    // The text is in the user's language and in the locale's encoding.
    return wxString(std::strerror(code), wxConvLibc);
}

} // namespace quor
