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
    /// If a required size is given, the dialog first shows only graphics of that size. The list must outlive
    /// the dialog.
    GraphicPickerDialog(wxWindow* parent, GraphicSourceModel& sources, const quor::String& title,
                        wxSize requiredSize = {});
    ~GraphicPickerDialog() override;

    /// Selects a source. If the list doesn't show it, nothing is selected.
    void select(const quor::GuardedPtr<GraphicSource>& source);
    /// Returns the selected source, or an empty pointer.
    quor::GuardedPtr<GraphicSource> chosen() const;

  private:
    void show(GraphicSourceModel& list);

    GraphicListModel fitting;
    GraphicSourceModel* shown = nullptr;
    qwx::ReflowGrid* grid;
    qwx::EmptyNotice* emptyNotice;
    qwx::Button* ok;
};
