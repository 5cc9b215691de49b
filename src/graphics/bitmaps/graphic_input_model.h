#pragma once

#include "graphics/bitmaps/graphic_model.h"

class ChannelFilterModel;

/// All that a gauge can show, `setup.part<GraphicInputModel>()`: the setup's graphics, then its selectors. It
/// follows both.
class GraphicInputModel final : public GraphicSourceModel {
  public:
    explicit GraphicInputModel(Setup& setup);
    ~GraphicInputModel() override;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int getFlags(const quor::ModelIndex& index) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    quor::GuardedPtr<GraphicSource> sourceAt(int row) const override;
    /// For a graphic's item or a channel's.
    quor::GuardedPtr<GraphicSource> sourceForItem(const quor::RCPtr<SetupItem>& item) const override;
    GraphicModel& graphicModel() override { return graphics; }

  private:
    void refreshInputs();

    GraphicModel& graphics;
    const quor::RefCountedGuardedPtr<ChannelFilterModel> selectors;
    /// Made when first asked for. Each keeps its item alive.
    mutable std::map<const SetupItem*, std::unique_ptr<GraphicSourceInput>> inputSources;
};
