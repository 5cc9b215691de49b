#pragma once

#include "setup/panels/item_list_model.h"

class Graphic;
class GraphicSourceInput;

/// The entries of one graphic selector as a table.
class GraphicSelectorModel final : public ItemListModel {
  public:
    /// The order of the columns. `AltGraphic` exists only after `setAltGraphicsShown(true)`.
    enum Place { Index, ChannelValue, EnableBlink, OnTime, OffTime, MaxDuration, MainGraphic, AltGraphic };

    GraphicSelectorModel();

    /// Sets the selector to show. Without a selector, the table has no rows.
    void setSelector(const quor::GuardedPtr<GraphicSourceInput>& newSelector);
    void setAltGraphicsShown(bool isShown);
    /// Derives the colour of greyed cells from the table's background.
    void updateDisabledColour(quor::ColourRgba background);

    /// Returns the graphic in one of the two columns of graphics.
    quor::GuardedPtr<Graphic> graphicOfRow(int row, Place column) const;
    /// Sets a graphic, or removes it if the pointer is empty. If the selector's other graphics have another
    /// size, the user is asked how to resize the new graphic. Returns false if the user cancels.
    bool setGraphicOfRow(int row, Place column, quor::GuardedPtr<Graphic> graphic, wxWindow* window);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    /// Deletes the selected entries, but leaves as many as a selector must have.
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
