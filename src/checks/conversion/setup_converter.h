#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "framework/base/log.h"
#include "framework/services/work_progress.h"
#include "gauges/page_scaling.h"
#include "setup/store/session.h"

class Setup;
struct ConversionMessages;
struct DisplayTypeInfo;

/// Makes a setup for one type of display out of that for another: a new one, filled with all of the source
/// that its display can hold. What is lost is reported, and stops nothing.
///
///     SetupConverter converter(*setup, DISPLAY_JW6, true, report);
///     converter.convert(progress);
///     const std::shared_ptr<Setup> converted = converter.openResult();
///
/// Only `convert` may run on a worker. It works on copies, so the source may be edited or closed meanwhile.
class SetupConverter {
  public:
    using Report = std::function<void(quor::logging::Level, const quor::String&)>;

    /// `resizes` scales pictures, gauges and fonts to the other display. The report may be empty; it is
    /// called on the thread of the next step. Throws as `requireConvertible` does.
    SetupConverter(const Setup& source, uint16_t targetType, bool resizes, Report report = {});
    SetupConverter(const SetupConverter&) = delete;
    SetupConverter& operator=(const SetupConverter&) = delete;
    ~SetupConverter();

    /// Throws a quor::Exception for a locked setup and for a package of screens.
    static void requireConvertible(const Setup& setup);

    /// Throws a quor::OperationAbortedException at the next item once the work is cancelled.
    void convert(const quor::WorkProgress& progress);
    /// The converted setup, checked like any that is opened. It has no file yet.
    std::shared_ptr<Setup> openResult() const;
    /// A free name for that file beside the source's; empty for a source without one.
    quor::String proposedPath() const;
    /// The same for a source that is, or was, at that path.
    static quor::String proposedPath(const quor::String& sourcePath, uint16_t targetType);

  private:
    /// The display's own channels keep their names: the user's get others, as when a setup is upgraded.
    Velmora5::Session copyWithoutConflicts(const Setup& original, const Setup& created);
    bool isForSameDisplay() const { return &sourceType == &targetType; }
    void convertContents(const quor::WorkProgress& progress, ConversionMessages& messages);
    /// What the user has to know of it; mostly empty.
    quor::String pageNumberingWarning() const;
    bool isResultOneBased() const;
    void convertPageNumbering(Setup& result) const;

    const DisplayTypeInfo& sourceType;
    const DisplayTypeInfo& targetType;
    const PageScaling scaling; // none where gauges keep their sizes
    const Report report;
    const quor::String sourcePath;
    std::optional<bool> isOneBased; // nothing for a source without an event manager
    std::vector<quor::String> lossReports, renamingReports;
    std::map<uint16_t, quor::String> pageNames; // of the source
    Velmora5::Session source;
    Velmora5::Session usual;
    Velmora5::Session target;
    quor::String scratchPath;
};
