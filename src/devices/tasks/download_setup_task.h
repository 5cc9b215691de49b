#pragma once

#include "devices/tasks/task.h"

namespace Display {

/// Downloads the original setup that was sent with the last upload, and checks that it can be opened.
class DownloadSetupTask final : public Task {
  public:
    struct Result {
        std::string file;
        quor::String ending; ///< the ending of file names for this kind of setup; may be empty
        uint16_t displayType = 0;
        bool isLocked = false;
    };

    explicit DownloadSetupTask(const TaskParams& params) : Task(params, 2) {}

    /// Valid after the task has succeeded.
    const Result& result() const { return downloaded; }

  private:
    void runOperation() override;
    void tellWhatIsLeft() override;
    void identifyFile();

    Result downloaded;
};

} // namespace Display
