#pragma once

#include <exception>

#include "framework/models/variant.h"
#include "framework/services/file_handling.h"
#include "platform/remote_objects.h"

/// Ends a call that cannot do what its client wants. In a call that suppresses messages, its text becomes the
/// last message, so that the client finds it as "LastErrorString" too. Without a text, the last message is
/// the reason.
///
/// Other exceptions reach the client as `Unexpected` or `NoMemory`.
class AutomationError : public std::exception {
  public:
    enum class Kind { Failed, InvalidArgument, NotImplemented, NoObject, NoMemory, Unexpected };

    explicit AutomationError(Kind kind, const quor::String& text = {});
    /// The text is for calls in which no message was suppressed.
    static AutomationError unlessTold(Kind kind, const quor::String& text);
    /// What has just been caught.
    static AutomationError current();

    Kind kind() const { return errorKind; }
    const quor::String& text() const { return message; }
    const char* what() const noexcept override { return utf8.c_str(); }

  private:
    Kind errorKind;
    quor::String message;
    std::string utf8;
};

/// Answers a call after its function has returned. For functions that take one as a parameter: the client
/// waits until `succeed` or `fail`, and all else goes on.
class AutomationAnswer {
  public:
    explicit AutomationAnswer(platform::RemoteCall call) : call(std::move(call)) {}

    void succeed(const platform::RemoteValues& results = {}) const { call.answer(results); }
    void fail(const AutomationError& error) const;

  private:
    platform::RemoteCall call;
};

/// Options that are absent, or can't be turned into what is asked for, have their default.
using AutomationOptions = quor::VariantMap;

bool readBoolOption(const AutomationOptions& options, const char* name, bool otherwise);
quor::String readStringOption(const AutomationOptions& options, const char* name);
/// Empty without the option.
quor::Variant readVariantOption(const AutomationOptions& options, const char* name);
/// For the `quor::FileHandlingScope` of every function that may open, save or upload files.
quor::FileHandlingFlags readFileHandlingFlags(const AutomationOptions& options);

/// Whether an automated call may write the file. An existing one takes the flags' consent; the last message
/// tells why not. While messages are shown, the file dialog has asked already.
bool confirmOverwrite(const quor::String& path, quor::FileHandlingFlags flags);

/// Lists and other kinds of no use here become an empty value.
quor::Variant variantOf(const platform::RemoteValue& value);
AutomationOptions optionsOf(const platform::RemoteValue& value);
/// An empty text for what other programs can't have.
platform::RemoteValue remoteValueOf(const quor::Variant& value);
platform::RemoteValue remoteValueOf(const AutomationOptions& options);
