#pragma once

#include "devices/tasks/task.h"
#include "features/tracks/track_database_file.h"

namespace quor {
class Stream;
}

namespace Display {

/// Replaces a display's tracks. Its database keeps the name that it has there.
class ProgramTrackDbTask final : public Task {
  public:
    using Writer = std::function<void(quor::Stream& database)>;
    /// Asks on the UI thread whether the display may lose these tracks, which only it has.
    using Confirmation = std::function<bool(const UserTask& task, const std::vector<TrackPtr>& lost)>;

    /// The writer is called at once, so that later changes of the tracks don't count. What it throws passes.
    ProgramTrackDbTask(const TaskParams& params, const Writer& saveDatabase, Confirmation confirm);

  private:
    void runOperation() override;
    void tellWhatIsLeft() override;
    std::string readFormerDatabase();
    void confirmLosses(const std::string& former);

    const Confirmation confirm;
    std::string database;
    bool isSending = false; // the worker's, until it has finished
};

/// Reads a display's tracks.
class GetTrackDbTask final : public Task {
  public:
    using Reader = std::function<void(quor::Stream& database)>;

    /// The reader is called on the UI thread, before `finished`. What it throws fails the task.
    GetTrackDbTask(const TaskParams& params, Reader loadDatabase)
        : Task(params, 2), loadDatabase(std::move(loadDatabase)) {}

  private:
    void runOperation() override;
    void complete() override;

    const Reader loadDatabase;
    std::string database;
};

} // namespace Display
