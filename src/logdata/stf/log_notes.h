#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

#include "framework/base/date_time.h"
#include "framework/serial/xml/dom.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// The notes of a log: text fields about the log, and about the day on which it was recorded. Each field has
/// a path, such as "notes/main/details/driver". Fields that users have added are below "notes/main/user".
class LogNotes {
  public:
    /// Makes notes with the usual fields, all empty.
    LogNotes() { buildSkeleton(); }
    LogNotes(const LogNotes&) = delete;
    LogNotes& operator=(const LogNotes&) = delete;

    /// Adds the usual fields if they are missing, and labels them in the user's language.
    void buildSkeleton();
    /// Removes all fields.
    void reset() { document->clear(); }
    void swap(LogNotes& other) { std::swap(document, other.document); }

    /// Returns an empty text if there is no such field.
    quor::String value(std::string_view path) const;
    /// Returns false if there is no such field.
    bool setValue(std::string_view path, const quor::String& text);

    /// Returns the notes as XML, as files store them.
    quor::String toText() const;
    /// Reads notes from their XML. If the text contains no notes, removes all fields and returns false.
    bool fromText(const quor::String& text);

    /// Returns the date in a field. It isn't set if the field has no date.
    quor::DateTime readDate(std::string_view path) const;
    quor::DateTime loggedDate() const { return readDate("notes/main/dates/logged"); }
    quor::DateTime createdDate() const { return readDate("notes/main/dates/created"); }
    void setCreatedNow() { setValue("notes/main/dates/created", quor::formatLocalNow()); }
    void setModifiedNow() { setValue("notes/main/dates/modified", quor::formatLocalNow()); }

    void setRunTime(LogTime duration);
    void setTotalSamples(uint64_t count);
    void setLoggerTypeText(const quor::String& text) { setValue("notes/main/logger/type", text); }
    /// `type` is the TID of a log's item.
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
