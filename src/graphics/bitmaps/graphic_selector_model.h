#pragma once

#include "setup/panels/item_list_model.h"

class Graphic;
class GraphicSourceInput;

/// The entries of one graphic selector as a table. It follows the selector to the sensor of its own that the
/// first edit gives it.
class GraphicSelectorModel final : public ItemListModel {
  public:
    /// The columns' places. The last one is only there on demand.
    enum Place { Index, ChannelValue, EnableBlink, OnTime, OffTime, MaxDuration, MainGraphic, AltGraphic };

    GraphicSelectorModel();

    /// An empty or dead one has no rows.
    void setSelector(const quor::GuardedPtr<GraphicSourceInput>& newSelector);
    void setAltGraphicsShown(bool isShown);
    /// Cells that don't apply stand a little off the table's background.
    void updateDisabledColour(quor::ColourRgba background);

    /// For either column of graphics.
    quor::GuardedPtr<Graphic> graphicOfRow(int row, Place column) const;
    /// An empty pointer takes the graphic away. For one of another size than the selector's others, the user
    /// is first asked how to resize it, and may cancel.
    void setGraphicOfRow(int row, Place column, quor::GuardedPtr<Graphic> graphic, wxWindow* window);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    /// Leaves the entries that a selector must have.
    bool eraseSelection(const quor::ModelSelection& selection) override;

  private:
    Column& addEntryColumn(int id, const char* helpKey, const quor::String& title);
    Column& addNumberColumn(int id, const char* helpKey, const quor::String& title, uint16_t vid);
    void addChannelValueColumn();
    void addBlinkColumn();
    void addGraphicColumn(Place place, const char* helpKey, const quor::String& title);
    wxWindow* createPicker(const Row& entry, Place place, const quor::FieldTraitsEditorParams& cell);

    void rebind();
    bool needsResize(int row, const Graphic& graphic) const;

    quor::GuardedPtr<GraphicSourceInput> selector;
    quor::SignalConnection setupEvents;
};
