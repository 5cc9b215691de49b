/*
 * Checks two models that present setup items to views: a flat list over one group, and a tree that
 * shows one kind of child on each level. Items are added to the fixture's setup, and the model is
 * asked for rows, texts and indexes in both directions. A small counter connects to the model's
 * signals and shows whether a change was announced as a changed value or as a changed layout.
 * Announcements wait for the end of an enclosing undo scope, while edits outside a scope are told
 * at once.
 */
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/tid_model.h"
#include "setup/model/tid_tree_model.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::RCPtr;
using quor::ValueRole;

namespace {

/// Counts the notifications of a model.
struct Announcements : quor::GuardedObject {
    explicit Announcements(quor::Model& model) {
        model.changed.connect(this, &Announcements::onChanged);
        model.layoutChanged.connect(this, &Announcements::onLayoutChanged);
    }
    void onChanged(const ModelSelection& changed, const quor::Model*) {
        ++changes;
        last = changed;
    }
    void onLayoutChanged() { ++layouts; }

    int changes = 0;
    int layouts = 0;
    ModelSelection last;
};

class TidModelsTest : public testing::Test, protected OpenSetup {
  protected:
    RCPtr<SetupItem> add(const RCPtr<SetupItem>& parent, uint16_t tid, const std::string& name) {
        const RCPtr<SetupItem> item = parent->appendItem(tid);
        item->setUtf8(VID_NAME, name);
        return item;
    }
};

} // namespace

TEST_F(TidModelsTest, AListFollowsItsGroup) {
    const RCPtr<SetupItem> first = add(info, TID_OUTPUT, "a");
    const RCPtr<SetupItem> second = add(info, TID_OUTPUT, "b");
    TidModel model(info->getGroup(TID_OUTPUT));
    EXPECT_EQ(model.rowCount(), 2);
    // A row of the list has no rows below it, unlike the model's root.
    EXPECT_EQ(model.rowCount(ModelIndex(0, -1)), 0);
    EXPECT_EQ(model.getText(ModelIndex(1, 0)), "b");
    EXPECT_EQ(model.getText(ModelIndex(1, 0), ValueRole::SecondText), "");
    EXPECT_EQ(model.rowOf(second), 1);
    EXPECT_EQ(model.rowOf(info), -1);
    EXPECT_FALSE(model.itemAt(-1));
    EXPECT_FALSE(model.itemAt(2));

    const Announcements announced(model);
    {
        const SetupUndoScope scope(*setup, "Add");
        // The new row can be found immediately, but its announcement is held back until the scope
        // closes.
        EXPECT_EQ(model.rowOf(model.appendItem()), 2);
        EXPECT_EQ(announced.changes, 0);
    }
    EXPECT_EQ(announced.changes, 1);
    EXPECT_TRUE(model.eraseRow(0));
    EXPECT_FALSE(first->isValid());
    EXPECT_EQ(announced.changes, 2);

    model.setGroup(info->getGroup(TID_GROUP));
    second->setUtf8(VID_NAME, "c");
    // The model now follows the other group, so renaming an item of the old one is not announced.
    // Switching groups does not raise the changed signal either.
    EXPECT_EQ(announced.changes, 2);
    EXPECT_EQ(model.rowCount(), 0);
}

TEST(TidModelTest, WithoutAGroupThereAreNoRows) {
    // Without a group, reading gives empty results, while adding or erasing has nothing to work on
    // and throws.
    TidModel model;
    EXPECT_EQ(model.rowCount(), 0);
    EXPECT_FALSE(model.itemAt(0));
    EXPECT_EQ(model.rowOf(nullptr), -1);
    EXPECT_THROW(model.appendItem(), quor::InternalException);
    EXPECT_THROW(model.eraseRow(0), quor::InternalException);
}

TEST_F(TidModelsTest, ATreeShowsOneKindOfChildrenOnEachLevel) {
    const RCPtr<SetupItem> shift = add(info, TID_LED_GROUP, "Shift");
    const RCPtr<SetupItem> alarm = add(info, TID_LED_GROUP, "Alarm");
    const RCPtr<SetupItem> rule = add(alarm, TID_LED_RULE, "Oil");
    add(rule, TID_CONDITION, "hidden");
    TidTreeModel model;
    // The group supplies the top level, and the list names the kind shown on the level below it.
    // Conditions are not in the list, so the one under the rule stays out of the tree.
    model.setRoot(info->getGroup(TID_LED_GROUP), {TID_LED_RULE});

    EXPECT_EQ(model.rowCount(), 2);
    const ModelIndex alarmRow = model.index(1, -1);
    const ModelIndex ruleRow = model.index(0, -1, alarmRow);
    EXPECT_EQ(model.getText(alarmRow), "Alarm");
    EXPECT_EQ(model.rowCount(alarmRow), 1);
    EXPECT_EQ(model.getText(ruleRow), "Oil");
    EXPECT_FALSE(model.hasChildren(ruleRow));
    EXPECT_FALSE(model.mayHaveChildren(ruleRow));
    EXPECT_FALSE(model.hasChildren(model.index(0, -1)));
    // This group has no rules yet but could get some, so the two questions differ. For a rule both
    // answers are no, as it is on the last level shown.
    EXPECT_TRUE(model.mayHaveChildren(model.index(0, -1)));
    EXPECT_EQ(model.parent(ruleRow), alarmRow);
    EXPECT_TRUE(model.parent(alarmRow).isNull());
    EXPECT_EQ(model.indexOfItem(rule), ruleRow);
    EXPECT_TRUE(model.indexOfItem(info).isNull());
    EXPECT_FALSE(ruleRow.hasSameNode(alarmRow));
    EXPECT_FALSE(model.isValid(model.index(2, -1)));
}

TEST_F(TidModelsTest, ATreeAnnouncesWhatChanged) {
    const RCPtr<SetupItem> group = add(info, TID_LED_GROUP, "Shift");
    const RCPtr<SetupItem> rule = add(group, TID_LED_RULE, "Oil");
    TidTreeModel model;
    model.setRoot(info->getGroup(TID_LED_GROUP), {TID_LED_RULE});
    const ModelIndex ruleRow = model.indexOfItem(rule);
    // Connected after the items exist, so the counts start at zero and cover just the edits below.
    const Announcements announced(model);

    rule->setUtf8(VID_NAME, "Fuel");
    EXPECT_EQ(announced.layouts, 0);
    // A new value keeps the rows in place, so only the changed signal is sent, and it names that
    // one row. Adding or removing items alters the structure and counts as a layout change.
    EXPECT_EQ(announced.last, ModelSelection(ruleRow));
    add(group, TID_LED_RULE, "Water");
    EXPECT_EQ(announced.layouts, 1);
    group->remove();
    EXPECT_EQ(announced.layouts, 2);
    // A view may still have the index of a removed row.
    EXPECT_FALSE(model.isValid(ruleRow));
    // Removing the group took the rule with it. The model has to answer for the stale index with a
    // null parent and no rows, without relying on the removed item.
    EXPECT_TRUE(model.parent(ruleRow).isNull());
    EXPECT_EQ(model.rowCount(ruleRow), 0);
}
