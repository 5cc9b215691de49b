#pragma once

#include <exception>

#include "framework/models/variant.h"
#include "framework/services/file_handling.h"
#include "platform/remote_objects.h"

/// Thrown when a call can't do what its client wants. An error without a text gets the last suppressed
/// message.
class AutomationError : public std::exception {
  public:
    enum class Kind { Failed, InvalidArgument, NotImplemented, NoObject, NoMemory, Unexpected };

    explicit AutomationError(Kind kind, const quor::String& text = {});
    /// Makes an error with the last suppressed message, or with this text if there was none.
    static AutomationError unlessTold(Kind kind, const quor::String& text);
    /// Converts the exception that is being handled.
    static AutomationError current();

    Kind kind() const { return errorKind; }
    const quor::String& text() const { return message; }
    const char* what() const noexcept override { return utf8.c_str(); }

  private:
    Kind errorKind;
    quor::String message;
    std::string utf8;
};

/// Answers a call after its function has returned. If a function has an AutomationAnswer as a parameter, the
/// client waits until `succeed` or `fail` is called, while the program goes on.
class AutomationAnswer {
  public:
    explicit AutomationAnswer(platform::RemoteCall call) : call(std::move(call)) {}

    void succeed(const platform::RemoteValues& results = {}) const { call.answer(results); }
    void fail(const AutomationError& error) const;

  private:
    platform::RemoteCall call;
};

/// The options of a call. The functions below return a default for a missing option.
using AutomationOptions = quor::VariantMap;

bool readBoolOption(const AutomationOptions& options, const char* name, bool otherwise);
quor::String readStringOption(const AutomationOptions& options, const char* name);
quor::Variant readVariantOption(const AutomationOptions& options, const char* name);
/// Returns the flags for a `quor::FileHandlingScope`.
quor::FileHandlingFlags readFileHandlingFlags(const AutomationOptions& options);

/// True if an automated call may write the file; otherwise the last message tells the reason.
bool confirmOverwrite(const quor::String& path, quor::FileHandlingFlags flags);

/// Converts an argument of a client. Lists become an empty value.
quor::Variant variantOf(const platform::RemoteValue& value);
AutomationOptions optionsOf(const platform::RemoteValue& value);
/// Converts a value for clients. Unsupported kinds become an empty text.
platform::RemoteValue remoteValueOf(const quor::Variant& value);
platform::RemoteValue remoteValueOf(const AutomationOptions& options);
