#pragma once

#include "graphics/bitmaps/graphic_list_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class EmptyNotice;
class ReflowGrid;
} // namespace qwx

/// Lets the user choose one of a list's sources by its thumbnail.
class GraphicPickerDialog final : public qwx::Dialog {
  public:
    /// With a required size it first shows only graphics of that size. The list outlives the dialog.
    GraphicPickerDialog(wxWindow* parent, GraphicSourceModel& sources, const quor::String& title,
                        wxSize requiredSize = {});
    ~GraphicPickerDialog() override;

    /// Nothing is selected when it isn't shown.
    void select(const quor::GuardedPtr<GraphicSource>& source);
    /// What is selected; empty for nothing.
    quor::GuardedPtr<GraphicSource> chosen() const;

  private:
    void show(GraphicSourceModel& list);

    GraphicListModel fitting;
    GraphicSourceModel* shown = nullptr;
    qwx::ReflowGrid* grid;
    qwx::EmptyNotice* emptyNotice;
    qwx::Button* ok;
};
