#pragma once

#include <memory>
#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "framework/models/model_proxy_reflow.h"
#include "framework/models/random_access_model.h"
#include "setup/panels/app_panel.h"
#include "widgets/dragging/drag_handler.h"

struct DisplayTypeInfo;
struct GaugeType;

namespace qwx {
class DragFrame;
class ModelGrid;
} // namespace qwx

/// One column with the titles of the types.
class GaugeListTraits : public quor::FieldTraitsColumns<const GaugeType*> {
  public:
    GaugeListTraits();
};

/// The types of gauges that the user can add to a page.
class GaugeListModel : public quor::VectorModel<const GaugeType*, GaugeListTraits> {
  public:
    /// Lists the types that a display supports, in the display's order. Null leaves the list empty.
    void setSource(const DisplayTypeInfo* display);
};

/// The palette, which shows a square with an icon for each type of gauge. The user drags the types onto a
/// page. The text of a dragged type contains its code:
///
///     <dd:create_gauge type="6"/>
class GaugeListPanel : public AppPanel, private qwx::IDragHandler, private qwx::IDragSource {
  public:
    explicit GaugeListPanel(wxWindow* parent);
    ~GaugeListPanel() override;

    /// Emitted with the type's code after a double click or Enter.
    const quor::Signal<uint16_t> createRequested;
    const quor::Signal<> selectionChanged;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Arranges the squares for a width, and returns the height that they need.
    int fitToWidth(int width);
    /// Returns 0 if nothing is selected.
    uint16_t selectedTypeCode() const;
    void clearSelection();

    GaugeListModel& model() { return types; }
    qwx::ModelGrid& grid() const { return *cells; }

  private:
    void dragStart(const qwx::DragInfo& drag) override;
    void dragMove(const qwx::DragInfo& drag) override;
    bool dragDrop(bool cancelled, const qwx::DragInfo& drag) override;
    void dragEnd(bool notDropped, const qwx::DragInfo& drag) override;
    bool startsAtOnce(const qwx::DragInfo&) override { return true; }
    void dragFinished(bool) override {}
    wxDataObject* dataObject() override { return dragData.get(); }

    void setUpGrid();
    void connectGrid();
    /// Returns the type in a cell of the grid; null if there is none.
    const GaugeType* typeAt(const quor::ModelIndex& cell) const;
    void showCursor(const wxCursor& cursor);

    GaugeListModel types;
    quor::ModelProxyReflow reflowProxy;
    qwx::ModelGrid* const cells;
    const int cellSize;
    std::weak_ptr<Setup> shownSetup;
    bool wasCellPressed = false;
    std::unique_ptr<wxDataObject> dragData;
    wxWeakRef<qwx::DragFrame> dragImage;
};
