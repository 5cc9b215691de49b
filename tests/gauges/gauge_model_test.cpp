/*
 * These tests edit a page's gauge tree through the model and check the result as text, in the item
 * tree and in the undo history. Helpers turn one-letter names into gauges, and outline() writes
 * groups as brackets, so "A(BD)C" is a group of B and D between A and C. The central check
 * compares the edited model, through describe(), with a second model freshly loaded from the same
 * page; an update that the live model misses shows up as a difference. Most edits run inside
 * isOneUndoStep() or changesNothing(), which hold them to their effect on the setup.
 */
#include "gauges/gauge_model.h"

#include <random>

#include <gtest/gtest.h>

#include "framework/models/message_log.h"
#include "gauges/box_gauge.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "setup/store/item_uuid.h"

namespace {

using quor::ModelDrop;

class GaugeTrees : public testing::Test, protected BoxSetup {
  protected:
    // Puts boxes side by side with gaps of 10, so that none overlap. The position grows before it
    // is used: for "AB" the left edges are 30 and 50.
    void addBoxes(std::string_view names) {
        for (int left = 10; const char name : names)
            addBox(std::string(1, name).c_str(), {left += 20, 20, 10, 10});
    }
    // Writes the item straight into the page instead of calling createGauge(), so a test can store
    // what that refuses, such as GAUGE_SESSION. The undo scope may lie inside a wider one of the
    // caller.
    quor::RCPtr<SetupItem> addStored(uint16_t code, const char* name = "") {
        const SetupUndoScope step(*setup, "Add item");
        const auto item = page.page->appendItem(TID_GAUGE);
        item->insertValueT<uint16_t>(VID_GAUGE, code);
        item->setUtf8(VID_DISPLAY_NAME, name);
        return item;
    }
    quor::ModelSelection select(std::string_view names) { return model.selectionOf(list(names)); }
    std::string lastStep() { return history.getText(history.currentIndex()).toUtf8(); }

    // Adds to the outline seven numbers and the name for each gauge, which covers geometry, row,
    // drawing order and place in the item group. The mark after the name tests the index: '?'
    // means that a gauge's own index doesn't lead back to it.
    static std::string describe(const GaugeModel& tree) {
        std::string text = outline(tree.root());
        for (const auto& gauge : tree.allGauges()) {
            const wxRect rect = gauge->boundingRect();
            for (const int number : {rect.x, rect.y, rect.width, rect.height, gauge->row(),
                                     gauge->depthOrder(), gauge->item()->indexInGroup()})
                text += " " + std::to_string(number);
            text += gauge->name().toUtf8() + (tree.gaugeAt(tree.indexOf(*gauge)) == gauge ? ";" : "?");
        }
        return text;
    }
    // The second model shares only the page with the first, so it shows what the stored items
    // alone say.
    std::string describeAfresh() {
        BoxModel fresh(page);
        fresh.reload();
        return describe(fresh);
    }
};

TEST_F(GaugeTrees, EveryEditIsOneStepAndGivesItsOrder) {
    // Each row starts from the outline that the row before it left, so the order of rows matters.
    // Insertion keeps the order of the list: "EA" after D turns (BD) into (BDEA). Raising and
    // lowering keep the order that the gauges have in the tree: raising "DB" to the top of (BEDA)
    // gives (EABD). Grouping D with C from outside makes the new group at D's place, inside D's
    // group. The created value gauge adds nothing to the outline, so there the step's text tells.
    // The last row names C and also the group that holds it.
    const struct {
        std::function<void()> edit;
        const char* outline;
        const char* step;
    } edits[] = {
        {[&] { model.group(list("DB")); }, "A(BD)CE", "Group Gauges"},
        {[&] { model.insertGauges(ModelDrop::After, *named('D'), list("EA")); }, "(BDEA)C",
         "Insert Gauge Selection"},
        {[&] { model.insertGauges(ModelDrop::Before, *named('E'), list("B")); }, "(DBEA)C",
         "Insert Gauge Selection"},
        {[&] { model.lower(select("BEC")); }, "(BEDA)C", "Lower Selected Gauges"},
        {[&] { model.raiseToTop(select("DB")); }, "(EABD)C", "Raise Selected Gauges to Top"},
        {[&] { model.raise(select("EA")); }, "(BEAD)C", "Raise Selected Gauges"},
        {[&] { model.lowerToBottom(select("DE")); }, "(EDBA)C", "Lower Selected Gauges to Bottom"},
        {[&] { model.group(list("DC")); }, "(E(DC)BA)", "Group Gauges"},
        {[&] { model.insertGauges(ModelDrop::Into, model.root(), list("E")); }, "((DC)BA)E",
         "Insert Gauge Selection"},
        {[&] { model.ungroup(*named('B')->parent()); }, "(DC)BAE", "Ungroup Gauges"},
        {[&] { model.createGauge(GAUGE_VALUE, {0, 0, 5, 5}, named('D')->parent()); }, "(DC)BAE",
         "Add Value Gauge"},
        {[&] { model.deleteGauges({named('C'), model.root().childAt(0)}); }, "BAE", "Delete Group"},
    };
    addBoxes("ABCDE");
    for (const auto& [edit, expected, step] : edits) {
        SCOPED_TRACE(expected);
        ASSERT_TRUE(isOneUndoStep(*setup, [&] {
            edit();
            EXPECT_EQ(outline(), expected);
            EXPECT_EQ(lastStep(), step);
        }));
        // This stops the test at a wrong outline, because the later rows build on it. The check
        // inside the lambda sees the state before isOneUndoStep() returns, this one the state
        // after it.
        ASSERT_EQ(outline(), expected);
        EXPECT_EQ(describe(model), describeAfresh());
    }
}

TEST_F(GaugeTrees, WhatCannotBeDoneChangesNothing) {
    addBoxes("ABC");
    const auto group = model.group(list("AB"));
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // A group can't go beside its own member or into itself, as it would then be its own
        // ancestor.
        EXPECT_FALSE(model.insertGauges(ModelDrop::After, *named('A'), {group}));
        EXPECT_FALSE(model.insertGauges(ModelDrop::Into, *group, {group}));
        // C is no group, so nothing can be dropped into it.
        EXPECT_FALSE(model.insertGauges(ModelDrop::Into, *named('C'), list("A")));
        EXPECT_FALSE(model.dropSelection(ModelDrop::Before, {}, select("C")));
        EXPECT_FALSE(model.createGauge(GAUGE_SESSION, {}));
        EXPECT_FALSE(model.group({}));
        // The root has no parent that could take its members.
        EXPECT_THROW(model.ungroup(model.root()), quor::Exception);
        EXPECT_THROW(model.pasteItem(*info), quor::Exception);
        // A and B fill their group, so there is no neighbour that they could pass in either
        // direction. With A and C, A can still pass B, and one gauge that can move is enough.
        EXPECT_FALSE(model.canLower(select("AB")));
        EXPECT_FALSE(model.canRaise(select("AB")));
        EXPECT_TRUE(model.canRaise(select("AC")));
        model.lower(select("AB"));
        model.reload();
    }));
    EXPECT_EQ(outline(), "(AB)C");
}

TEST_F(GaugeTrees, RandomEditsUndoneAndRedoneEqualThePageLoadedAfresh) {
    // The fixed seed repeats the same edits in each run of a build, so the round printed on
    // failure can be reached again.
    std::mt19937 random(35);
    const auto upTo = [&](size_t end) { return int(random() % end); };
    // Picks one to three different gauges in random order. There must be at least three in the
    // model, or resize() would append null pointers; the loop below refills the page to four
    // before it picks an edit.
    const auto some = [&] {
        GaugeList all = model.allGauges();
        std::ranges::shuffle(all, random);
        all.resize(1 + upTo(3));
        return all;
    };
    const auto anywhere = [&] { return wxRect(upTo(250), upTo(150), 1 + upTo(60), 1 + upTo(60)); };
    // Not each edit has to succeed. The target of an insertion may be among the inserted gauges,
    // for example, and then a refusal must leave the model equal to the page too.
    const std::function<void()> edits[] = {
        [&] { addBox("x", anywhere()); },
        [&] { model.group(some()); },
        [&] { model.insertGauges(ModelDrop(upTo(3)), *some()[0], some()); },
        [&] { model.deleteGauges({some()[0]}); },
        [&] { model.raise(model.selectionOf(some())); },
        [&] { model.lowerToBottom(model.selectionOf(some())); },
        [&] { some()[0]->moveBy({upTo(600) - 300, upTo(600) - 300}); },
        [&] { some()[0]->setRect(anywhere()); },
        [&] { some()[0]->properties(); },
        [&] {
            if (GaugeGroup* const group = some()[0]->asGroup()) model.ungroup(*group);
        },
    };
    for (int round = 0; round < 400; ++round) {
        while (model.allGauges().size() < 4) addBox("x", anywhere());
        edits[upTo(std::size(edits))]();
        ASSERT_EQ(describe(model), describeAfresh()) << round;
        // About one round in three goes on to undo and redo; the others let the history grow.
        if (upTo(3) != 0) continue;
        const size_t position = history.position();
        const uint64_t hash = treeHash(*setup);
        // Undoes one to four steps, but stops at the start of the history. From position 10, three
        // undos lead to 7, and the loop below redoes up to 10. The hash then shows that the whole
        // setup is back, not only this page's gauges.
        for (int steps = 1 + upTo(4); steps > 0 && history.position() > 0; --steps) {
            history.undo();
            ASSERT_EQ(describe(model), describeAfresh()) << round;
        }
        while (history.position() < position) ASSERT_TRUE(history.canRedo() && (history.redo(), true));
        ASSERT_EQ(treeHash(*setup), hash) << round;
        ASSERT_EQ(describe(model), describeAfresh()) << round;
    }
}

TEST_F(GaugeTrees, OddItemsLoadWithoutAChangeAndClearKeepsWhatIsNoGauge) {
    // None of these four becomes a child of the root: below, U is the first and the group without
    // an identifier the second.
    for (const uint16_t code : {GAUGE_HIDDEN, GAUGE_EVENT, GAUGE_SENSOR_SUPPLY, GAUGE_CAMERA})
        addStored(code);
    addStored(GAUGE_SESSION, "U");
    {
        // The scopes inside addStored() join this one, so the damage is a single step.
        const SetupUndoScope step(*setup, "Damage");
        const auto nameless = addStored(GAUGE_GROUP);
        nameless->setUtf8(VID_UUID_STR, uuidText({}));
        // A names its parent by the null UUID. Loading mustn't match that with the group, so A is
        // expected beside it, not in it.
        setXref(*addStored(GAUGE_SHAPE, "A"), RID_PARENT_GROUP, VID_UUID_STR, *nameless);
        const auto circle = addStored(GAUGE_GROUP);
        circle->setUtf8(VID_UUID_STR, newUuidText());
        // This group is its own parent. Loading has to end all the same, and shows it as an empty
        // group under the root.
        setXref(*circle, RID_PARENT_GROUP, VID_UUID_STR, *circle);
    }
    // Drops earlier messages, so that the count below covers the reload alone.
    messageList().clear();
    EXPECT_TRUE(changesNothing(*setup, [&] { model.reload(); }));
    EXPECT_EQ(outline(), "U()A()");
    EXPECT_EQ(named('U')->type().title(), "Unknown");
    ASSERT_EQ(messageList().rowCount(), 2);
    EXPECT_EQ(messageList().rows()[0].message, "Failed to load Gauge 3 on page 1 due to error: No picture");
    EXPECT_EQ(messageList().rows()[1].message, "Group with null UUID detected on page 1");

    // The group without an identifier gets one with its first member.
    model.insertGauges(ModelDrop::Into, *model.root().childAt(1), list("U"));
    EXPECT_EQ(outline(), "(U)A()");

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { model.clear(); }));
    EXPECT_TRUE(model.isEmpty());
    // Eight gauge items were stored above, and three of them outlast the clearing although the
    // model is empty.
    EXPECT_EQ(page.page->itemCount(TID_GAUGE), 3u);
}

TEST_F(GaugeTrees, AnUpdateIsToldOnceAndRemovedGaugesWithIt) {
    addBoxes("AB");
    // The collapsed state is set here to see below that a rename and a move don't open the group
    // again.
    model.group(list("AB"))->isExpanded = false;
    int rebuilds = 0, changes = 0;
    std::string removed;
    model.layoutChanged.connect([&] { ++rebuilds; });
    model.changed.connect([&](const quor::ModelSelection&, const quor::Model*) { ++changes; });
    model.gaugeRemoved.connect([&](Gauge* gauge) { removed += gauge->displayName().toUtf8(); });

    page.redraws = 0;
    {
        // While the scope is open, the model holds its news back. The rename and the invalidation
        // then lead to one redraw and one change together, and to no rebuild, as no row came or
        // went.
        const SetupUndoScope step(*setup, "Rename");
        model.setValue(model.indexOf(*named('A')), quor::ValueRole::Text, quor::String("C"));
        named('C')->invalidate();
        EXPECT_EQ(page.redraws, 0);
    }
    EXPECT_EQ(std::tuple(page.redraws, changes, rebuilds), std::tuple(1, 1, 0));
    named('B')->moveBy({5, 5});
    EXPECT_FALSE(model.isExpanded(model.index(0, 0)));

    addBoxes("D");
    // Holding the gauge keeps the object alive after the undo has removed it, so its invalid state
    // can be tested.
    const auto gone = named('D');
    changes = rebuilds = 0;
    history.undo();
    EXPECT_EQ(std::tuple(removed, changes, rebuilds), std::tuple("D", 1, 1));
    EXPECT_FALSE(gone->isValid());
    EXPECT_TRUE(changesNothing(*setup, [&] { gone->moveBy({1, 1}); }));
    // With D undone, E is the third box on the page, and its generated name counts from there.
    EXPECT_EQ(addBox("E")->name(), "Box3");
}

TEST_F(GaugeTrees, GroupsFollowTheirMembersAndKeepThemTogether) {
    const int right = setup->getDisplayType().width;
    addBox("A", {10, 10, 20, 20});
    addBox("B", {right - 30, 40, 20, 10});
    addBox("C", {50, 100, 10, 10});
    const auto inner = model.group(list("AB"));
    const auto outer = model.group({inner, named('C')});
    // The members reach from x = 10 to right - 10 and from y = 10 to 110.
    EXPECT_EQ(outer->boundingRect(), wxRect(10, 10, right - 20, 100));

    // B's right edge is 10 short of the display's, so the whole group moves by 10 instead of 50.
    // If members were stopped singly, their distances would change.
    outer->moveBy({50, -3});
    EXPECT_EQ(named('A')->position(), wxPoint(20, 7));
    EXPECT_EQ(named('B')->position(), wxPoint(right - 20, 37));
    // A moves from x = 20 to 0, and both groups around it must grow to the left.
    named('A')->moveBy({-20, 0});
    EXPECT_EQ(outer->boundingRect(), wxRect(0, 7, right, 100));
    EXPECT_EQ(outer->item()->getValueOr<uint16_t>(VID_SIZEX, 0), right);

    // The group halves its width and doubles its height. C lay at (60, 97) with size 10 by 10 in a
    // group that began at (0, 7), so it comes to x = 60 / 2 = 30 and y = (97 - 7) * 2 = 180, with
    // size 5 by 20.
    outer->setRect({0, 0, right / 2, 200});
    EXPECT_EQ(named('A')->boundingRect(), wxRect(0, 0, 10, 40));
    EXPECT_EQ(named('C')->boundingRect(), wxRect(30, 180, 5, 20));
    // Without an index the search stops at the outermost gauge; with a group's index it looks
    // among that group's members.
    EXPECT_EQ(model.gaugeAtPoint({31, 181}), outer);
    EXPECT_EQ(model.gaugeAtPoint({31, 181}, model.indexOf(*outer)), named('C'));
}

TEST_F(GaugeTrees, APastedGroupTakesItsOwnMembers) {
    addBoxes("AB");
    model.group(list("AB"));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        const SetupUndoScope step(*setup, "Paste");
        for (const auto& gauge : model.allGauges()) model.pasteItem(*gauge->item());
        EXPECT_EQ(outline(), "(AB)"); // the page has these items already
        // The clone's items are other objects with the same contents, as if they came from another
        // setup. Their members must join the pasted group, not the one they were copied from.
        const auto source = setup->clone();
        for (const auto& item : getPageItem(*source, 1)->getGroup(TID_GAUGE)->items()) model.pasteItem(*item);
    }));
    EXPECT_EQ(outline(), "(AB)(AB)");
    EXPECT_TRUE(model.hasDuplicateOf(list("A")));
    named('A')->moveBy({1, 0});
    EXPECT_FALSE(model.hasDuplicateOf(list("A")));
}

TEST(GaugeTypes, AreFoundByTheirNamesInFilesAndHaveTexts) {
    // A name that isn't found gives 0, and so does the empty name.
    for (const auto& [name, code] : std::map<std::string, int>{
             {"Text_input", 13}, {"gif", 35}, {"hidden", 10}, {"ValueText", 0}, {"SESSION", 0}, {"", 0}})
        EXPECT_EQ(gaugeTypeFromName(name), code) << name;
    for (const GaugeType& type : gaugeTypes()) EXPECT_FALSE(type.tip().empty()) << type.classId;
}

} // namespace
