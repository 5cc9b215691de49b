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

/// The gauges of one page as a tree of one column, in which the first row is at the back.
///
/// The setup has them as one list of items in the order of drawing, where members follow their group and
/// refer to it. The tree follows that list, whoever changes it, when the setup's update ends; all that
/// changed is told once then. Edits are one undo step each, and the tree shows them at once.
///
/// It needs no display, belongs to its setup's thread and must not outlive the setup.
class GaugeModel : public quor::Model, private SetupNodeListener, private SetupUpdateListener {
  public:
    /// Bits that tell what is done about a gauge when the update ends.
    enum Refresh { RefreshRedraw = 1, RefreshProperties = 2 };

    /// What a file puts into more groups than these stands at the root: the tree is walked by recursion.
    static constexpr int deepestNesting = 100;

    /// Empty until `reload`.
    explicit GaugeModel(GaugePage& page);
    GaugeModel(const GaugeModel&) = delete;
    ~GaugeModel() override;

    /// A gauge has left the tree for good, and is no longer valid. The tree is whole again by then.
    quor::Signal<Gauge*> gaugeRemoved;

    GaugePage& page() const { return ownPage; }
    Setup& getSetup() const { return setup; }
    GaugeGroup& root() const { return *rootGroup; }
    bool isEmpty() const { return gaugesByItem.empty(); }
    bool isAnimated() const;
    /// Made when it is first asked for; it goes with the model.
    GaugeSelection& gaugeSelection();
    /// Makes all gauges anew. An item that fails is passed over, with a message in the log.
    void reload();
    /// Draws all gauges, and then their overlays unless the renderer makes a preview.
    void drawPage(GaugeRenderer& renderer) const;

    // Finding gauges. Where there is none, the answer is null.

    /// All of them in the order of drawing: a group comes before its members.
    GaugeList allGauges() const;
    std::shared_ptr<Gauge> findGaugeByItem(const SetupItem& item) const;
    /// The root for the invalid index.
    std::shared_ptr<Gauge> gaugeAt(const quor::ModelIndex& index) const;
    /// The invalid index for the root, and for a gauge that has left.
    quor::ModelIndex indexOf(const Gauge& gauge) const;
    /// The frontmost one among the children of a row.
    std::shared_ptr<Gauge> gaugeAtPoint(wxPoint point, const quor::ModelIndex& parent = {}) const;
    std::shared_ptr<Gauge> previousSibling(const Gauge& gauge) const;
    std::shared_ptr<Gauge> nextSibling(const Gauge& gauge) const;
    /// In the order in which they were selected, each once.
    GaugeList gaugesOfSelection(const quor::ModelSelection& selection) const;
    quor::ModelSelection selectionOf(const GaugeList& gauges) const;
    /// Whether another gauge has the type, the position and the name of a listed one.
    bool hasDuplicateOf(const GaugeList& gauges) const;

    // Edits. Lists may hold gauges that have left, and members beside their groups: those are passed over.

    /// A new gauge in front of all others, of the page or of a group. Null, and nothing is changed, for a
    /// code that is no type.
    std::shared_ptr<Gauge> createGauge(uint16_t code, const wxRect& rect, GaugeGroup* parent = nullptr);
    /// The gauge for a copy of an item of any store, or for an item that the page has already. It stands in
    /// the group that it refers to, else at the root, and shares no filters. Null when it fails to load.
    /// Throws a quor::Exception for an item of another kind.
    std::shared_ptr<Gauge> pasteItem(const ValueInterface& source);
    /// Groups take their members along.
    void deleteGauges(const GaugeList& gauges);
    /// Deletes all gauges, and the items that failed to load. Items that are no gauges stay.
    void clear();

    /// Moves gauges beside or into a target, in the order of the list. False, and nothing is changed, when
    /// the target can't take them or would move with them.
    bool insertGauges(quor::ModelDrop where, Gauge& target, const GaugeList& gauges);
    /// A new group in the place of the backmost gauge. Null for no gauges.
    std::shared_ptr<GaugeGroup> group(const GaugeList& gauges);
    /// The members take the group's place. Throws a quor::Exception for a group without a parent.
    void ungroup(GaugeGroup& group);

    // These move the backmost selected gauge and its selected siblings, and answer where they are now.

    quor::ModelSelection raise(const quor::ModelSelection& selection);
    quor::ModelSelection lower(const quor::ModelSelection& selection);
    quor::ModelSelection raiseToTop(const quor::ModelSelection& selection);
    quor::ModelSelection lowerToBottom(const quor::ModelSelection& selection);
    /// Whether each of them has a sibling in front of it, or behind it: for one step and for the whole way.
    bool canRaise(const quor::ModelSelection& selection) const;
    bool canLower(const quor::ModelSelection& selection) const;

    // As a model. The text is the display name or else the name, the second text always the name.

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    /// A text becomes the display name.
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
    /// `insertGauges` for the gauges of a selection.
    std::optional<quor::ModelSelection> dropSelection(quor::ModelDrop where, const quor::ModelIndex& target,
                                                      const quor::ModelSelection& selection) override;

  protected:
    /// Null for a code without a class.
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
    /// Registers a group as the one that later members mean, and answers the gauge's own group.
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
    /// Moves gauges in front of the group's child at a row, counted before they leave their places.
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
    std::set<quor::String> usedNames; // also those of deleted gauges, which undo may bring back
    std::unique_ptr<GaugeSelection> ownSelection;

    bool isLoading = false;
    bool isFollowingUnits = false;
    bool hasStaleTree = false;
    bool hasStaleBounds = false;
    bool hasNewStructure = false;
    GaugeList pendingGauges; // in the order in which they were first queued
    std::unordered_map<const Gauge*, int> pendingRefreshes;
};

/// The valid gauges of a list that have no ancestor in it, each once, in the order of the list.
GaugeList outermostGauges(const GaugeList& gauges);
