#pragma once

#include "graphics/bitmaps/graphic_model.h"

class ChannelFilterModel;

/// Lists all sources that a gauge can show: first the setup's graphics, then its selectors. Get it by
/// `setup.part<GraphicInputModel>()`.
class GraphicInputModel final : public GraphicSourceModel {
  public:
    explicit GraphicInputModel(Setup& setup);
    ~GraphicInputModel() override;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int getFlags(const quor::ModelIndex& index) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    quor::GuardedPtr<GraphicSource> sourceAt(int row) const override;
    /// Returns the source for the item of a graphic or of a channel.
    quor::GuardedPtr<GraphicSource> sourceForItem(const quor::RCPtr<SetupItem>& item) const override;
    GraphicModel& graphicModel() override { return graphics; }

  private:
    void refreshInputs();

    GraphicModel& graphics;
    const quor::RefCountedGuardedPtr<ChannelFilterModel> selectors;
    /// The sources of the channels, made at their first use. Each keeps its item alive.
    mutable std::map<const SetupItem*, std::unique_ptr<GraphicSourceInput>> inputSources;
};
