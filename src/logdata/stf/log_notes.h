#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

#include "framework/base/date_time.h"
#include "framework/serial/xml/dom.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// What a log tells of itself and of the day on which it was recorded: one field for each text, which the
/// user reads and edits. Paths such as "notes/main/details/driver" name the fields. Users have fields of
/// their own below "notes/main/user".
class LogNotes {
  public:
    /// With all fields, which are empty.
    LogNotes() { buildSkeleton(); }
    LogNotes(const LogNotes&) = delete;
    LogNotes& operator=(const LogNotes&) = delete;

    /// Adds the fields that are missing, and gives all their labels in the user's language.
    void buildSkeleton();
    /// Leaves no field at all.
    void reset() { document->clear(); }
    void swap(LogNotes& other) { std::swap(document, other.document); }

    /// Empty also for a field that there isn't.
    quor::String value(std::string_view path) const;
    /// False, and nothing changes, for a field that there isn't.
    bool setValue(std::string_view path, const quor::String& text);

    /// The XML that files hold.
    quor::String toText() const;
    /// False, and no field is left, when these are no notes.
    bool fromText(const quor::String& text);

    /// A date that isn't set when there is none.
    quor::DateTime readDate(std::string_view path) const;
    quor::DateTime loggedDate() const { return readDate("notes/main/dates/logged"); }
    quor::DateTime createdDate() const { return readDate("notes/main/dates/created"); }
    void setCreatedNow() { setValue("notes/main/dates/created", quor::formatLocalNow()); }
    void setModifiedNow() { setValue("notes/main/dates/modified", quor::formatLocalNow()); }

    void setRunTime(LogTime duration);
    void setTotalSamples(uint64_t count);
    void setLoggerTypeText(const quor::String& text) { setValue("notes/main/logger/type", text); }
    /// By the TID of a log's item.
    void setLoggerType(uint16_t type);
    quor::String loggerName() const { return value("notes/main/logger/name"); }
    void setLoggerName(const quor::String& name) { setValue("notes/main/logger/name", name); }
    quor::String loggerVersion() const { return value("notes/main/logger/version"); }
    void setLoggerVersion(const quor::String& version) { setValue("notes/main/logger/version", version); }
    void setLoggerSerial(const quor::String& serial) { setValue("notes/main/logger/serial", serial); }

  private:
    quor::RCPtr<quor::Dom> document = new quor::Dom;
};

} // namespace qtr
