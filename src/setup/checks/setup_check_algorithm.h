#pragma once

#include <cstdint>

class SetupCheckModel;

/// Looks for one kind of faults in a setup, mends what it can, and reports to its model.
class SetupCheckAlgorithm {
  public:
    explicit SetupCheckAlgorithm(SetupCheckModel& model) : model(model) {}
    SetupCheckAlgorithm(const SetupCheckAlgorithm&) = delete;
    SetupCheckAlgorithm& operator=(const SetupCheckAlgorithm&) = delete;
    virtual ~SetupCheckAlgorithm() = default;

    /// Called by `SetupCheckModel::runCheck`.
    virtual void run() = 0;

  protected:
    SetupCheckModel& model;

  private:
    friend class SetupCheckModel;

    uint64_t runCount = 0;
};
