#pragma once

#include "devices/tasks/task.h"

namespace Display {

/// Fetches the setup's file that went along with the last upload, and makes sure that it opens.
class DownloadSetupTask final : public Task {
  public:
    struct Result {
        std::string file;
        quor::String ending; ///< that the name of such a setup needs, if any
        uint16_t displayType = 0;
        bool isLocked = false;
    };

    explicit DownloadSetupTask(const TaskParams& params) : Task(params, 2) {}

    /// Once it has succeeded.
    const Result& result() const { return downloaded; }

  private:
    void runOperation() override;
    void tellWhatIsLeft() override;
    void identifyFile();

    Result downloaded;
};

} // namespace Display
