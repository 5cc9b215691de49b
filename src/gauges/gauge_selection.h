#pragma once

#include <optional>
#include <vector>

#include "framework/base/signal.h"
#include "framework/models/model_selection.h"
#include "gauges/gauge_drag.h"
#include "setup/model/setup_update_listener.h"

/// The selected gauges of a page, and the commands that act on them. Each change of the selection is an undo
/// step, or a part of the one that is open: undoing an edit brings back what was selected before it. While
/// steps can be redone it is none, and leaves them.
///
/// A page's model has one. One without a model stays empty, and its commands do nothing.
class GaugeSelection : public quor::GuardedObject, private SetupUpdateListener {
  public:
    GaugeSelection() = default;
    explicit GaugeSelection(GaugeModel& model);
    GaugeSelection(const GaugeSelection&) = delete;
    ~GaugeSelection() override;

    /// Other gauges are selected, or they stand in other rows. While the setup is updated, it comes once at
    /// the end, after the model's signals.
    const quor::Signal<const quor::ModelSelection&> changed;

    /// In the order in which they were selected.
    const GaugeList& gauges() const { return selected; }
    quor::ModelSelection modelSelection() const;
    bool isEmpty() const { return selected.empty(); }
    bool isMultiple() const { return selected.size() > 1; }
    bool isSelected(const Gauge& gauge) const;
    bool hasGroup() const;
    bool isResizable() const;
    /// Null without one.
    std::shared_ptr<Gauge> lastSelected() const { return isEmpty() ? nullptr : selected.back(); }
    /// The first selected gauge at a point of the display; null without one.
    std::shared_ptr<Gauge> hitTest(wxPoint point) const;
    wxRect bounds() const { return unionRect(selected); }
    void redrawSelected() const;
    /// Whether undo or redo is at work. All changes and commands are refused then.
    bool isBusy() const;

    // These answer whether the selection has changed. Gauges that aren't on the page are passed over.

    bool add(Gauge& gauge) { return selectList({gauge.shared_from_this()}); }
    bool remove(const Gauge& gauge);
    bool setSelected(Gauge& gauge, bool on) { return on ? add(gauge) : remove(gauge); }
    /// These two add to what is selected.
    bool selectList(const GaugeList& more);
    bool selectChildren(const GaugeGroup& parent);
    /// Those that follow replace it.
    bool selectOnly(const GaugeList& wanted);
    bool setModelSelection(const quor::ModelSelection& selection);
    bool selectNone() { return selectOnly({}); }
    /// The outermost gauges of the page.
    bool selectAll();
    /// The sibling behind or in front of the first selected gauge, else the page's frontmost or backmost one.
    bool selectPrevious();
    bool selectNext();
    /// Selects the children of a row that lie wholly in the rectangle, and none of its other children.
    bool selectInRect(const wxRect& rect, const quor::ModelIndex& parent = {});

    // Commands, one undo step each. False when there was nothing to do.

    bool deleteSelected();
    /// Both throw a quor::Exception when the clipboard takes nothing. The gauges stay then.
    bool copySelected() const;
    /// The last menu of a page takes the buttons along that move it.
    bool cutSelected();
    /// The copies come in front of all selected gauges, or of the whole page, and are selected. They move
    /// aside where they would hide their originals.
    bool paste();
    bool groupSelected();
    bool ungroupSelected();
    void raiseSelection();
    void lowerSelection();
    void raiseSelectionToTop();
    void lowerSelectionToBottom();

    static bool canPaste();
    /// For one step and for the whole way.
    bool canRaise() const;
    bool canLower() const;

    /// Has the page's grid, and moves and resizes what was selected at the last `beginDrag`.
    GaugeDrag& drag() { return geometry; }
    GaugeDrag& beginDrag();

  private:
    friend class GaugeSelectionUndo;
    class UndoCommand;

    /// Undo replaces a deleted gauge by a new one, which only its rows tell.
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

    State told; ///< what listeners know
    bool hasLostGauges = false;
    std::optional<State> pending; ///< what undo or redo brings back when the update ends
    bool isRestoring = false;
    bool isRecording = false;
    int notifyDepth = 0;
};

/// Makes one undo step, "Selection change", of all changes of a selection while it lives; none when the same
/// gauges are selected at its end. Inside another one, and while the selection is busy, it records nothing.
/// The selection may go first.
class GaugeSelectionUndo {
  public:
    /// When the selection tells of the changes.
    enum class Notify { AtEnd, AtOnce };

    explicit GaugeSelectionUndo(GaugeSelection& selection, Notify notify = Notify::AtEnd);
    GaugeSelectionUndo(const GaugeSelectionUndo&) = delete;
    GaugeSelectionUndo& operator=(const GaugeSelectionUndo&) = delete;
    /// A listener that fails is logged.
    ~GaugeSelectionUndo();

  private:
    const quor::GuardedPtr<GaugeSelection> selection;
    const bool holdsSignal;
    std::optional<GaugeSelection::State> before;
};
