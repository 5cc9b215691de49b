#pragma once

#include <map>
#include <set>
#include <unordered_map>

#include "framework/base/uuid.h"
#include "framework/models/model.h"
#include "gauges/gauge.h"
#include "gauges/gauge_type.h"
#include "setup/model/setup_update_listener.h"

class GaugePage;
class GaugeSelection;

/// The gauges of one page, as a tree with one column. The first row is at the back.
///
/// The setup stores the gauges as one list of items, in the order of drawing. Members follow their group and
/// refer to it. The tree follows the changes of this list. Each edit is one undo step.
///
/// The model needs no window. Use it on its setup's thread only. It must not outlive the setup.
class GaugeModel : public quor::Model, private SetupNodeListener, private SetupUpdateListener {
  public:
    /// Flags that tell what has to be done for a gauge when the update ends.
    enum Refresh { RefreshRedraw = 1, RefreshProperties = 2 };

    /// Limits the recursion. Members of more deeply nested groups are added to the root.
    static constexpr int deepestNesting = 100;

    /// The model is empty until `reload` is called.
    explicit GaugeModel(GaugePage& page);
    GaugeModel(const GaugeModel&) = delete;
    ~GaugeModel() override;

    /// Emitted after a gauge was removed. The gauge is no longer valid.
    quor::Signal<Gauge*> gaugeRemoved;

    GaugePage& page() const { return ownPage; }
    Setup& getSetup() const { return setup; }
    GaugeGroup& root() const { return *rootGroup; }
    bool isEmpty() const { return gaugesByItem.empty(); }
    bool isAnimated() const;
    GaugeSelection& gaugeSelection();
    /// Creates all gauges again. Items that can't be loaded are skipped, and reported in the list of
    /// messages.
    void reload();
    /// Draws all gauges. Then draws their overlays, unless the renderer makes a preview.
    void drawPage(GaugeRenderer& renderer) const;

    // Finding gauges. These functions return null if there is none.

    /// Returns all gauges in the order of drawing. A group comes before its members.
    GaugeList allGauges() const;
    std::shared_ptr<Gauge> findGaugeByItem(const SetupItem& item) const;
    /// Returns the root for the invalid index.
    std::shared_ptr<Gauge> gaugeAt(const quor::ModelIndex& index) const;
    /// Returns the invalid index for the root, and for a gauge that was removed.
    quor::ModelIndex indexOf(const Gauge& gauge) const;
    /// Returns the frontmost gauge at this point, among the children of a row.
    std::shared_ptr<Gauge> gaugeAtPoint(wxPoint point, const quor::ModelIndex& parent = {}) const;
    std::shared_ptr<Gauge> previousSibling(const Gauge& gauge) const;
    std::shared_ptr<Gauge> nextSibling(const Gauge& gauge) const;
    /// Returns the gauges in the order in which they were selected, each once.
    GaugeList gaugesOfSelection(const quor::ModelSelection& selection) const;
    quor::ModelSelection selectionOf(const GaugeList& gauges) const;
    /// True if another gauge has the same type, position and name as one of these.
    bool hasDuplicateOf(const GaugeList& gauges) const;

    // Edits. Removed gauges, and members of listed groups, are skipped.

    /// Creates a gauge in front of all others of the page or of a group. If the code is no type, changes
    /// nothing and returns null.
    std::shared_ptr<Gauge> createGauge(uint16_t code, const wxRect& rect, GaugeGroup* parent = nullptr);
    /// Adds a gauge for an item of the page, or for a copy of any other item. Returns null if the gauge can't
    /// be loaded. Throws a quor::Exception if the item is no gauge.
    std::shared_ptr<Gauge> pasteItem(const ValueInterface& source);
    /// Deletes gauges. Groups are deleted with their members.
    void deleteGauges(const GaugeList& gauges);
    /// Deletes all gauges, even those that couldn't be loaded. Other items stay.
    void clear();

    /// Moves gauges beside or into a target. If the target can't take them, changes nothing and returns
    /// false.
    bool insertGauges(quor::ModelDrop where, Gauge& target, const GaugeList& gauges);
    /// Groups gauges in the place of the backmost one. Returns null if there are none.
    std::shared_ptr<GaugeGroup> group(const GaugeList& gauges);
    /// Replaces a group by its members. Throws a quor::Exception if the group has no parent.
    void ungroup(GaugeGroup& group);

    // These functions move the backmost selected gauge and its selected siblings, and return the new indexes.

    quor::ModelSelection raise(const quor::ModelSelection& selection);
    quor::ModelSelection lower(const quor::ModelSelection& selection);
    quor::ModelSelection raiseToTop(const quor::ModelSelection& selection);
    quor::ModelSelection lowerToBottom(const quor::ModelSelection& selection);
    bool canRaise(const quor::ModelSelection& selection) const;
    bool canLower(const quor::ModelSelection& selection) const;

    // The functions of quor::Model. A gauge's text is its display name, or else its name. Its second text is
    // always its name.

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    /// Sets the display name.
    bool setValue(const quor::ModelIndex& index, quor::ValueRole role, const quor::Variant& value) override;
    int getFlags(const quor::ModelIndex&) const override { return quor::ModelFlag::OrdinaryCell; }
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& = {}) const override { return 1; }
    bool hasChildren(const quor::ModelIndex& index) const override { return rowCount(index) > 0; }
    bool mayHaveChildren(const quor::ModelIndex& index) const override { return groupAt(index); }
    quor::ModelIndex index(int row, int column, const quor::ModelIndex& parent = {}) const override;
    quor::ModelIndex parent(const quor::ModelIndex& index) const override;
    bool isExpanded(const quor::ModelIndex& index) const override;
    void setExpanded(const quor::ModelIndex& index, bool expanded) override;
    /// Calls `insertGauges` for the selected gauges.
    std::optional<quor::ModelSelection> dropSelection(quor::ModelDrop where, const quor::ModelIndex& target,
                                                      const quor::ModelSelection& selection) override;

  protected:
    /// Returns null for a code without a class.
    virtual GaugeType::Maker makerOf(uint16_t code) const;

  private:
    friend class Gauge;
    class Edit;
    struct KnownGroup {
        quor::GuardedPtr<GaugeGroup> group;
        int nesting = 0; ///< 1 for a child of the root
    };

    // For the gauges

    bool mayWrite() const;
    void gaugeChanged(Gauge& gauge);
    void queueGaugeRefresh(Gauge& gauge, int flags);
    quor::String reserveName(const quor::String& base);

    // Following the setup

    void onNodeEvent(const SetupNodeEvent& event) override;
    void onEndUpdate(bool hadEvents) override;
    void followUnits();
    void catchUp();
    void readTree();
    std::shared_ptr<Gauge> loadGaugeItem(const quor::RCPtr<SetupItem>& item);
    static quor::Uuid referencedUuid(const SetupItem& gauge);
    void identifyGroup(SetupItem& item);
    /// Returns the group to which the gauge belongs. If the gauge itself is a group, registers it for its
    /// members.
    GaugeGroup& findParentGroup(Gauge& gauge);
    void setChildren(GaugeGroup& group, GaugeList children);
    void appendGauge(const std::shared_ptr<Gauge>& gauge, GaugeGroup& group);
    void retire(const GaugeList& gauges);
    void notifyStructureChanging();
    void tellChanges();

    // Editing

    static quor::RCPtr<quor::ModelPrivate> nodeOf(GaugeGroup& group);
    GaugeGroup* groupAt(const quor::ModelIndex& index) const;
    GaugeList selectedSiblings(const quor::ModelSelection& selection) const;
    std::shared_ptr<Gauge> addGauge(uint16_t code, const wxRect& rect, GaugeGroup& parent);
    /// Moves gauges to this row of a group. The row is counted before the gauges leave their parents.
    void moveGauges(const GaugeList& gauges, GaugeGroup& group, int row);
    void takeFromParents(const GaugeList& gauges);
    void writeParentReference(Gauge& gauge);
    /// Puts the items in the order of the tree, and fits the groups around their members.
    void finishEdit();
    quor::ModelSelection reorder(const quor::ModelSelection& selection, const quor::String& stepName,
                                 void (*arrange)(GaugeList& siblings, const GaugeList& moved));

    GaugePage& ownPage;
    Setup& setup;
    const quor::RCPtr<SetupGroup> items;
    std::shared_ptr<GaugeGroup> rootGroup;
    std::unordered_map<const SetupItem*, std::shared_ptr<Gauge>> gaugesByItem;
    std::unordered_map<const SetupItem*, quor::RCPtr<SetupItem>> failedItems;
    std::map<quor::Uuid, KnownGroup> groupsByUuid;
    std::set<quor::String> usedNames; // includes those of deleted gauges, which undo may restore
    std::unique_ptr<GaugeSelection> ownSelection;

    bool isLoading = false;
    bool isFollowingUnits = false;
    bool hasStaleTree = false;
    bool hasStaleBounds = false;
    bool hasNewStructure = false;
    GaugeList pendingGauges;
    std::unordered_map<const Gauge*, int> pendingRefreshes;
};

/// Returns the valid gauges that have no ancestor in the list, each once and in the same order.
GaugeList outermostGauges(const GaugeList& gauges);
