/*
 * Provides undo steps for the properties of table cells. Each step holds a scope of the setup with
 * an empty name, which closes when the step is destroyed.
 */
#include "setup/panels/cell_property.h"

#include "setup/model/setup_undo_scope.h"

namespace {

class ChangesOfCells final : public quor::UndoStep {
  public:
    explicit ChangesOfCells(Setup& setup) : scope(setup, quor::String()) {}
    // Drops the property's name, so that the first change can name the step.
    void setName(const quor::String&) override {}

  private:
    const SetupUndoScope scope;
};

class StepsNamedByChanges final : public quor::UndoTarget {
  public:
    explicit StepsNamedByChanges(Setup& setup) : setup(setup) {}
    std::unique_ptr<quor::UndoStep> openUndoStep() override {
        return std::make_unique<ChangesOfCells>(setup);
    }

  private:
    Setup& setup;
};

} // namespace

std::shared_ptr<quor::UndoTarget> stepsNamedByChanges(Setup& setup) {
    return std::make_shared<StepsNamedByChanges>(setup);
}
