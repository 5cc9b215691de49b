#pragma once

#include "devices/tasks/task.h"
#include "features/tracks/track_database_file.h"

namespace quor {
class Stream;
}

namespace Display {

/// Replaces the tracks of a display. The display's database keeps its name.
class ProgramTrackDbTask final : public Task {
  public:
    using Writer = std::function<void(quor::Stream& database)>;
    /// Returns true if the display may lose the tracks in `lost`. Called on the UI thread.
    using Confirmation = std::function<bool(const UserTask& task, const std::vector<TrackPtr>& lost)>;

    /// Calls the writer at once, so that later changes of the tracks don't matter.
    ProgramTrackDbTask(const TaskParams& params, const Writer& saveDatabase, Confirmation confirm);

  private:
    void runOperation() override;
    void tellWhatIsLeft() override;
    std::string readFormerDatabase();
    void confirmLosses(const std::string& former);

    const Confirmation confirm;
    std::string database;
    bool isSending = false; // belongs to the device thread until the task has ended
};

/// Reads a display's tracks.
class GetTrackDbTask final : public Task {
  public:
    using Reader = std::function<void(quor::Stream& database)>;

    /// The reader is called on the UI thread before `finished` is emitted. If it throws, the task fails.
    GetTrackDbTask(const TaskParams& params, Reader loadDatabase)
        : Task(params, 2), loadDatabase(std::move(loadDatabase)) {}

  private:
    void runOperation() override;
    void complete() override;

    const Reader loadDatabase;
    std::string database;
};

} // namespace Display
