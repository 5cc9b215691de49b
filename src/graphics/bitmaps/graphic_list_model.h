/*
 * Declares a list that is filled by calls of `append` and searched on its own, while the base list
 * supplies change signals and the access to all graphics.
 */
#pragma once

#include <vector>

#include "graphics/bitmaps/graphic_model.h"

/// Some of the sources in another list, which must outlive this one.
class GraphicListModel final : public GraphicSourceModel {
  public:
    explicit GraphicListModel(GraphicSourceModel& base);

    void append(const quor::GuardedPtr<GraphicSource>& source);

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    quor::GuardedPtr<GraphicSource> sourceAt(int row) const override;
    quor::GuardedPtr<GraphicSource> sourceForItem(const quor::RCPtr<SetupItem>& item) const override;
    GraphicModel& graphicModel() override { return base.graphicModel(); }

  private:
    GraphicSourceModel& base;
    std::vector<quor::GuardedPtr<GraphicSource>> sources;
};
