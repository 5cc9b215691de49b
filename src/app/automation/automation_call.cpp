/*
 * Carries values and failures between a client's call and the program. Arguments arrive as
 * platform values and become Variants, from which the option readers take flags and texts; results
 * go the opposite way. Failures travel as AutomationError, and `fail` turns one into a named error
 * with a text for the client. `confirmOverwrite` and `unlessTold` meet in the last suppressed
 * message: the first stores the reason for a refusal there, and the second prefers it to its own
 * text.
 */
#include "app/automation/automation_call.h"

#include <new>

#include <wx/defs.h>

#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "widgets/dialogs/message_box.h"

using quor::FileHandlingFlags;
using quor::MessageSuppression;
using quor::String;
using quor::translate;
using quor::Variant;

// The UTF-8 copy is made here because `what` returns a pointer into it, which has to stay valid as
// long as the error exists.
AutomationError::AutomationError(Kind kind, const String& text)
    : errorKind(kind), message(text), utf8(text.toUtf8()) {}

AutomationError AutomationError::unlessTold(Kind kind, const String& text) {
    const String told = MessageSuppression::lastMessage();
    return AutomationError(kind, told.empty() ? text : told);
}

// Works only inside a catch block: without an exception being handled, the bare `throw` ends the
// program. The special handlers stand before the one for std::exception, which would otherwise
// catch AutomationError and std::bad_alloc too and lose their kinds.
AutomationError AutomationError::current() {
    try {
        throw;
    } catch (const AutomationError& error) {
        return error;
    } catch (const std::bad_alloc&) {
        return AutomationError(Kind::NoMemory);
    } catch (const quor::Exception& error) {
        return AutomationError(Kind::Unexpected, error.message());
    } catch (const std::exception& error) {
        return AutomationError(Kind::Unexpected, String(error.what()));
    }
}

void AutomationAnswer::fail(const AutomationError& error) const {
    struct Answer {
        const char* name;
        const char* usualText;
    };
    // The rows follow the order of AutomationError::Kind, whose value is the index: NoObject is 3
    // and picks the fourth row. A new kind needs a row at the same position, or the lookup reads a
    // wrong row or goes past the end.
    static constexpr Answer answers[] = {
        {"QuorVarneth.Error.Failed", "The call has failed."},
        {"QuorVarneth.Error.InvalidArgument", "An argument is missing, or means nothing here."},
        {"QuorVarneth.Error.NotImplemented", "This is not implemented."},
        {"QuorVarneth.Error.NoObject", "What the call needs does not exist."},
        {"QuorVarneth.Error.NoMemory", "There is not enough memory."},
        {"QuorVarneth.Error.Unexpected", "The call has failed unexpectedly."},
    };
    const Answer& answer = answers[size_t(error.kind())];
    call.fail(answer.name,
              error.text().empty() ? translate(answer.usualText).toUtf8() : error.text().toUtf8());
}

Variant readVariantOption(const AutomationOptions& options, const char* name) {
    const auto found = options.find(String(name));
    return found == options.end() ? Variant() : found->second;
}

bool readBoolOption(const AutomationOptions& options, const char* name, bool otherwise) {
    // Missing, empty and unreadable values all lead to `otherwise`, so a client can't tell from
    // the result that its text wasn't understood as a switch.
    const Variant value = readVariantOption(options, name);
    const bool isMissing = value.isEmpty() || (value.isText() && value.toString().empty());
    return isMissing ? otherwise : value.tryBool().value_or(otherwise);
}

String readStringOption(const AutomationOptions& options, const char* name) {
    return readVariantOption(options, name).toString();
}

FileHandlingFlags readFileHandlingFlags(const AutomationOptions& options) {
    struct Flag {
        const char* option;
        FileHandlingFlags flag;
    };
    static constexpr Flag flags[] = {
        {"allowFileOverwrite", FileHandlingFlags::AllowFileOverwrite},
        {"silentFileOverwrite", FileHandlingFlags::SilentFileOverwrite},
        {"discardModifiedFiles", FileHandlingFlags::DiscardModifiedFiles},
        {"promptSaveModified", FileHandlingFlags::PromptSaveModified},
        {"updateRecentFiles", FileHandlingFlags::UpdateRecentFiles},
    };
    // Starts from None and takes the default of an option from FileHandlingFlags::Automated. So a
    // missing option keeps the automated default, while an explicit false removes a flag that is
    // part of it.
    FileHandlingFlags result = FileHandlingFlags::None;
    for (const auto& [option, flag] : flags)
        if (readBoolOption(options, option, has(FileHandlingFlags::Automated, flag))) result = result | flag;
    return result;
}

bool confirmOverwrite(const String& path, FileHandlingFlags flags) {
    if (!MessageSuppression::isActive() || !quor::pathExists(path)) return true;
    // This check comes before the silent flag, so SilentFileOverwrite alone doesn't permit
    // overwriting: without AllowFileOverwrite an existing file is refused in either case.
    if (!has(flags, FileHandlingFlags::AllowFileOverwrite)) {
        MessageSuppression::setLastMessage(
            translate("File already exists and overwrites are not allowed by the "
                      "file options (OverwriteAllow == false).\n") +
            path);
        return false;
    }
    if (has(flags, FileHandlingFlags::SilentFileOverwrite)) return true;
    if (AppMessageBox(translate("Save Project: Overwrite file?\n%0").arg(path), wxYES_NO | wxICON_QUESTION) ==
        wxID_YES)
        return true;
    // A message that is already stored is kept, as it may tell more than this general one.
    if (MessageSuppression::lastMessage().empty())
        MessageSuppression::setLastMessage(translate("User did not allow file overwrite."));
    return false;
}

Variant variantOf(const platform::RemoteValue& value) {
    // Dictionaries go through `optionsOf`, which calls this function again for the entries, so
    // nested dictionaries become nested maps. The explicit return type is needed because the
    // branches return different types.
    return std::visit(
        [&]<class Type>(const Type& content) -> Variant {
            if constexpr (std::same_as<Type, std::string>)
                return String(content);
            else if constexpr (std::same_as<Type, platform::RemoteDictionary>)
                return optionsOf(value);
            else if constexpr (std::same_as<Type, platform::RemoteValues>)
                return {};
            else
                return content;
        },
        value.content);
}

AutomationOptions optionsOf(const platform::RemoteValue& value) {
    AutomationOptions options;
    // The value must hold a dictionary, or std::get throws std::bad_variant_access. If a name
    // occurs twice, the later entry wins.
    for (const auto& [name, option] : std::get<platform::RemoteDictionary>(value.content))
        options[String(name)] = variantOf(option);
    return options;
}

platform::RemoteValue remoteValueOf(const Variant& value) {
    // Several kinds share one platform type, so the conversion can't be reversed exactly: a colour
    // reaches the client as a plain unsigned number, and a Float as a double.
    switch (value.type()) {
        case Variant::Type::Bool:
            return {value.toBool()};
        case Variant::Type::Int:
            return {value.toInt()};
        case Variant::Type::UInt:
        case Variant::Type::Colour:
        case Variant::Type::Identifier:
            return {value.toUInt()};
        case Variant::Type::Int64:
            return {value.toInt64()};
        case Variant::Type::UInt64:
            return {value.toUInt64()};
        case Variant::Type::Double:
        case Variant::Type::Float:
            return {value.toDouble()};
        case Variant::Type::Text:
        case Variant::Type::Utf8:
            return {value.toString().toUtf8()};
        case Variant::Type::Map:
            return remoteValueOf(*value.map());
        default:
            return {std::string()};
    }
}

platform::RemoteValue remoteValueOf(const AutomationOptions& options) {
    platform::RemoteDictionary entries;
    for (const auto& [name, value] : options) entries.emplace_back(name.toUtf8(), remoteValueOf(value));
    return {std::move(entries)};
}
