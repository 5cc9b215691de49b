#pragma once

#include "framework/models/field_traits.h"
#include "framework/models/random_access_model.h"
#include "framework/models/tree_model.h"

enum class ImportCheckState { Unticked, Ticked, Partly };

/// The common part of all rows in the trees in which the user ticks what to import.
struct ImportRow {
    enum class Kind { Bus, Node, Message, Signal };

    Kind kind = Kind::Bus;
    quor::String label{};
    quor::String detail{}; ///< the tool tip
    ImportCheckState checkState = ImportCheckState::Ticked;
    bool isRefused = false; ///< true if the row can't be ticked; the tool tip tells why

    quor::Variant icon() const;
};

/// A tree in which the user ticks what to import. Its rows derive from ImportRow. The first column shows
/// their labels, icons and ticks. A row with children is partly ticked if the children's states differ.
template <class Row>
class ImportTreeModel : public quor::TTreeModel<Row, quor::FieldTraitsColumns<Row>> {
  public:
    using Node = quor::TTreeModelValueNode<Row>;

    /// Ticks or unticks a row and all rows below it.
    void setCheckState(Node& node, bool isTicked) {
        if (node.value.isRefused) return;
        tick(node, isTicked);
        for (Node* above = node.parent(); above; above = above->parent()) followChildren(*above);
        this->notifyChanged();
    }

    /// Returns the first row with this label; null if there is none.
    Node* findRow(const quor::String& label) const {
        Node* node = this->root()->next();
        while (node && node->value.label != label) node = node->next();
        return node;
    }

    bool eraseSelection(const quor::ModelSelection&) override { return false; }

  protected:
    explicit ImportTreeModel(const quor::String& title) {
        auto& column = this->traits().columns.emplace_back();
        column.text = title;
        column.showsIcon = true;
        column.flagsGetter = [](const Row& row) {
            using namespace quor::ModelFlag;
            return ReadOnlyCell | CheckBox | (row.isRefused ? Greyed | FixedCheck : 0);
        };
        column.textGetter = [](const Row& row) { return row.label; };
        column.secondTextGetter = [](const Row& row) { return row.detail; };
        column.roleGetters[quor::ValueRole::Icon] = [](const Row& row) { return row.icon(); };
        column.roleGetters[quor::ValueRole::CheckState] = [](const Row& row) {
            return quor::Variant(int(row.checkState));
        };
        column.valueSetter = [this](Row&, const quor::ModelIndex& index, quor::ValueRole role,
                                    const quor::Variant& value) {
            if (role == quor::ValueRole::CheckState) setCheckState(*this->nodeOf(index), value.toBool());
            return role == quor::ValueRole::CheckState;
        };
    }

    /// Ticks or unticks a row and all rows below it, but doesn't update the rows above, and sends no
    /// notification.
    void tick(Node& node, bool isTicked) {
        node.value.checkState = isTicked ? ImportCheckState::Ticked : ImportCheckState::Unticked;
        applySelection(node.value);
        markBelow(node, isTicked);
    }

    static void followChildren(Node& node) {
        for (int row = 0; row < node.childCount(); ++row) {
            const ImportCheckState state = node.child(row)->value.checkState;
            node.value.checkState =
                row == 0 || state == node.value.checkState ? state : ImportCheckState::Partly;
        }
    }

    /// Called when a row is ticked or unticked together with all rows below it.
    virtual void applySelection(const Row&) {}

  private:
    void markBelow(Node& node, bool isTicked) {
        for (int row = 0; row < node.childCount(); ++row) {
            Node& child = *node.child(row);
            if (child.value.isRefused && isTicked) {
                tick(child, false);
                continue;
            }
            child.value.checkState = isTicked ? ImportCheckState::Ticked : ImportCheckState::Unticked;
            markBelow(child, isTicked);
        }
        followChildren(node);
    }
};
