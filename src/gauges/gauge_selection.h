#pragma once

#include <optional>
#include <vector>

#include "framework/base/signal.h"
#include "framework/models/model_selection.h"
#include "gauges/gauge_drag.h"
#include "setup/model/setup_update_listener.h"

/// The selected gauges of a page, and the commands that act on them. A change of the selection can be
/// undone, unless it was made while there were steps to redo.
///
/// The model of a page has one selection. A selection without a model stays empty.
class GaugeSelection : public quor::GuardedObject, private SetupUpdateListener {
  public:
    GaugeSelection() = default;
    explicit GaugeSelection(GaugeModel& model);
    GaugeSelection(const GaugeSelection&) = delete;
    ~GaugeSelection() override;

    /// Emitted when other gauges are selected, or when the selected gauges have moved in the tree.
    const quor::Signal<const quor::ModelSelection&> changed;

    /// The gauges in the order in which they were selected.
    const GaugeList& gauges() const { return selected; }
    quor::ModelSelection modelSelection() const;
    bool isEmpty() const { return selected.empty(); }
    bool isMultiple() const { return selected.size() > 1; }
    bool isSelected(const Gauge& gauge) const;
    bool hasGroup() const;
    bool isResizable() const;
    /// Null if nothing is selected.
    std::shared_ptr<Gauge> lastSelected() const { return isEmpty() ? nullptr : selected.back(); }
    /// Returns the first selected gauge at a point of the display; null if there is none.
    std::shared_ptr<Gauge> hitTest(wxPoint point) const;
    wxRect bounds() const { return unionRect(selected); }
    void redrawSelected() const;
    /// True while an undo or redo is running. The selection and the gauges can't be changed then.
    bool isBusy() const;

    // These return true if the selection has changed. Gauges that aren't on the page are skipped.

    bool add(Gauge& gauge) { return selectList({gauge.shared_from_this()}); }
    bool remove(const Gauge& gauge);
    bool setSelected(Gauge& gauge, bool on) { return on ? add(gauge) : remove(gauge); }
    /// These two add gauges to the selection.
    bool selectList(const GaugeList& more);
    bool selectChildren(const GaugeGroup& parent);
    /// The functions from here to `selectNext` replace the selection.
    bool selectOnly(const GaugeList& wanted);
    bool setModelSelection(const quor::ModelSelection& selection);
    bool selectNone() { return selectOnly({}); }
    /// Selects the outermost gauges of the page.
    bool selectAll();
    /// These select the sibling behind (`selectPrevious`) or in front of the first selected gauge.
    bool selectPrevious();
    bool selectNext();
    /// Selects the children of `parent` that lie fully in the rectangle, and deselects its other children.
    bool selectInRect(const wxRect& rect, const quor::ModelIndex& parent = {});

    // Commands, one undo step each. They return false if there was nothing to do.

    bool deleteSelected();
    /// `copySelected` and `cutSelected` throw a quor::Exception if the clipboard doesn't take the gauges.
    bool copySelected() const;
    bool cutSelected();
    /// Adds the copied gauges in front of the selected ones, and selects the copies. Copies that would hide
    /// their originals are moved aside.
    bool paste();
    bool groupSelected();
    bool ungroupSelected();
    void raiseSelection();
    void lowerSelection();
    void raiseSelectionToTop();
    void lowerSelectionToBottom();

    static bool canPaste();
    /// True if the selected gauges have a sibling in front of them (`canRaise`) or behind them (`canLower`).
    bool canRaise() const;
    bool canLower() const;

    /// Returns the object that moves and resizes the gauges that were selected at the last `beginDrag`.
    GaugeDrag& drag() { return geometry; }
    GaugeDrag& beginDrag();

  private:
    friend class GaugeSelectionUndo;
    class UndoCommand;

    /// Identifies a gauge by its object or, if undo has made a new object, by its rows.
    struct Place {
        std::weak_ptr<Gauge> gauge;
        std::vector<int> rows; ///< from the gauge up to the root
    };
    using State = std::vector<Place>;
    using Reorder = quor::ModelSelection (GaugeModel::*)(const quor::ModelSelection&);

    State state() const;
    GaugeList gaugesOf(const State& places) const;
    void record(const State& before);
    bool assign(const GaugeList& wanted);
    void onGaugeRemoved(Gauge* gauge);
    void onEndUpdate(bool) override { settle(); }
    void settle();

    quor::String deletionName() const;
    bool canEdit() const { return model && !isEmpty() && !isBusy(); }
    void reorder(const quor::String& stepName, Reorder move);
    void offsetPasted();

    GaugeModel* const model = nullptr;
    GaugeList selected;
    GaugeDrag geometry;

    State told; ///< the state that listeners know
    bool hasLostGauges = false;
    std::optional<State> pending; ///< the state that undo or redo will restore when the update ends
    bool isRestoring = false;
    bool isRecording = false;
    int notifyDepth = 0;
};

/// While this object exists, all changes of a selection are one undo step.
class GaugeSelectionUndo {
  public:
    /// When the selection emits `changed`.
    enum class Notify { AtEnd, AtOnce };

    explicit GaugeSelectionUndo(GaugeSelection& selection, Notify notify = Notify::AtEnd);
    GaugeSelectionUndo(const GaugeSelectionUndo&) = delete;
    GaugeSelectionUndo& operator=(const GaugeSelectionUndo&) = delete;
    ~GaugeSelectionUndo();

  private:
    const quor::GuardedPtr<GaugeSelection> selection;
    const bool holdsSignal;
    std::optional<GaugeSelection::State> before;
};
