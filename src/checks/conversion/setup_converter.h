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

/// Converts a setup to one for another type of display. The result has everything from the source that
/// the new display supports. Losses are reported, and don't stop the conversion.
///
///     SetupConverter converter(*setup, DISPLAY_JW6, true, report);
///     converter.convert(progress);
///     const std::shared_ptr<Setup> converted = converter.openResult();
///
/// Only `convert` may run on a worker thread. It uses copies, so the source may be changed or closed
/// meanwhile.
class SetupConverter {
  public:
    using Report = std::function<void(quor::logging::Level, const quor::String&)>;

    /// If `resizes` is true, pictures, gauges and fonts are scaled to the other display. `report` may be
    /// empty. Throws like `requireConvertible`.
    SetupConverter(const Setup& source, uint16_t targetType, bool resizes, Report report = {});
    SetupConverter(const SetupConverter&) = delete;
    SetupConverter& operator=(const SetupConverter&) = delete;
    ~SetupConverter();

    /// Throws a quor::Exception if the setup is locked or is a package of screens.
    static void requireConvertible(const Setup& setup);

    /// Converts the setup, and reports what is lost. Throws a quor::OperationAbortedException if cancelled.
    void convert(const quor::WorkProgress& progress);
    /// Opens the converted setup, with the usual checks. It has no file yet.
    std::shared_ptr<Setup> openResult() const;
    /// Returns a free path for the converted setup in the source's folder. Empty if the source has no file.
    quor::String proposedPath() const;
    /// Returns the path for a setup that is converted from `sourcePath`.
    static quor::String proposedPath(const quor::String& sourcePath, uint16_t targetType);

  private:
    /// Copies the original without OBDII and Dudaz Z800 channels that the target doesn't support. Renames the
    /// user's channels whose names are taken in the target.
    Velmora5::Session copyWithoutConflicts(const Setup& original, const Setup& created);
    bool isForSameDisplay() const { return &sourceType == &targetType; }
    void convertContents(const quor::WorkProgress& progress, ConversionMessages& messages);
    /// Returns a warning for the user about the numbers of pages. Usually empty.
    quor::String pageNumberingWarning() const;
    bool isResultOneBased() const;
    void convertPageNumbering(Setup& result) const;

    const DisplayTypeInfo& sourceType;
    const DisplayTypeInfo& targetType;
    const PageScaling scaling; // does nothing if gauges keep their sizes
    const Report report;
    const quor::String sourcePath;
    std::optional<bool> isOneBased; // empty if the source has no event manager
    std::vector<quor::String> lossReports, renamingReports;
    std::map<uint16_t, quor::String> pageNames; // of the source
    Velmora5::Session source;
    Velmora5::Session usual;
    Velmora5::Session target;
    quor::String scratchPath;
};
