/*
 * Drives a page's gauge selection and its drags through the undo history and compares the selected
 * gauges, their order and their rectangles with expected values. Selections and trees are written
 * as letters, one per gauge, with a group in brackets. The fixture counts change signals, and the
 * tests step back and forth in the setup's history, where an unexpected step would shift the
 * positions they check.
 */
#include "gauges/gauge_selection.h"

#include <random>

#include <wx/image.h>

#include "gauges/gauge_copy_data.h"
#include "gauges/selection_setup.h"
#include "graphics/fonts/font_manager.h"
#include "setup/model/run_as_step.h"

namespace {

class GaugeSelections : public testing::Test, public quor::GuardedObject, protected SelectionSetup {
  protected:
    GaugeSelections() {
        // The count runs on through undo and redo, so a test zeroes it right before the part it
        // measures.
        selection.changed.connect(this, [this] { ++signals; });
    }

    // Hashes the RGB bytes of the drawn page, three per pixel. A new wxImage is black, so pixels
    // no gauge paints compare equal too. The hash serves for comparison within one run, as
    // std::hash promises no fixed values.
    static size_t pictureOf(const GaugeModel& gauges) {
        FontManager fonts;
        wxImage image(300, 200);
        GaugeRenderer renderer(fonts);
        renderer.attachBitmap(image);
        gauges.drawPage(renderer);
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(image.GetData()), 3 * 300 * 200});
    }

    int signals = 0;
};

using GaugeDrags = GaugeSelections;
using Edge = GaugeEdge;

} // namespace

TEST_F(GaugeSelections, EachChangeIsOneStepAndOneSignal) {
    const auto group = model.group(list("CD"));
    const uint64_t contents = setup->getChangeCount();
    // The entries build on each other, as the last redo leaves its selection in place. C reaches x
    // = 139 while a rectangle of width 139 ends at 138, so A and B are taken in and C merely stays
    // selected. The next rectangle starts at 11 and drops A, but C, inside the group, is kept
    // beside it.
    const std::vector<std::pair<std::function<bool()>, std::string>> changes = {
        {[&] { return selection.selectPrevious(); }, "(CD)"},
        {[&] { return selection.selectNext(); }, "A"},
        {[&] { return selection.add(*named('D')); }, "AD"},
        {[&] { return selection.remove(*named('A')); }, "D"},
        {[&] { return selection.selectPrevious(); }, "C"},
        {[&] { return selection.selectInRect({0, 0, 139, 100}); }, "CAB"},
        {[&] { return selection.selectInRect({11, 0, 200, 100}); }, "CB(CD)"},
        {[&] { return selection.selectAll(); }, "AB(CD)"},
        {[&] { return selection.selectChildren(*group); }, "AB(CD)CD"},
        {[&] { return selection.selectNone(); }, ""},
    };
    for (const auto& [change, expected] : changes) {
        const std::string before = selected();
        const unsigned position = history.position();
        signals = 0;
        EXPECT_TRUE(change());
        EXPECT_EQ(selected(), expected);
        EXPECT_EQ(lastStep(), "Selection change");
        history.undo();
        EXPECT_EQ(selected(), before);
        EXPECT_EQ(history.position(), position);
        history.redo();
        EXPECT_EQ(selected(), expected);
        // One signal each for the change, the undo and the redo.
        EXPECT_EQ(signals, 3);
    }
    EXPECT_EQ(setup->getChangeCount(), contents);
}

TEST_F(GaugeSelections, WhatChangesNothingLeavesNoStep) {
    selection.add(*named('A'));
    BoxSetup other;
    const auto stranger = other.addBox("X");
    signals = 0;
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_FALSE(selection.add(*named('A')) || selection.add(*stranger) || selection.add(model.root()));
        EXPECT_FALSE(selection.remove(*named('B')) || selection.ungroupSelected());
        selection.lowerSelection();
        // The selection goes to all gauges and back to A within this scope. It ends as it began,
        // so closing the scope may leave neither a step nor a signal.
        const GaugeSelectionUndo outer(selection);
        selection.selectAll();
        selection.selectOnly(list("A"));
    }));
    EXPECT_EQ(signals, 0);

    GaugeSelection none;
    EXPECT_FALSE(none.add(*named('A')) || none.selectAll() || none.selectNext() || none.paste() ||
                 none.cutSelected() || none.groupSelected() || none.canRaise() ||
                 none.selectInRect({0, 0, 9, 9}));
}

TEST_F(GaugeSelections, ChangesInOneStepMergeAndAreToldAtItsEnd) {
    {
        const SetupUndoScope step(*setup, "Both");
        selection.add(*named('A'));
        selection.add(*named('B'));
        EXPECT_EQ(signals, 0);
    }
    EXPECT_EQ(signals, 1);
    history.undo();
    EXPECT_EQ(selected(), "");
    // A selection made while a step can be redone is not recorded, so the undone step has to go
    // before the next part counts steps.
    history.discardRedo();

    {
        const GaugeSelectionUndo rubberBand(selection, GaugeSelectionUndo::Notify::AtOnce);
        signals = 0;
        selection.selectInRect({0, 0, 50, 99});
        selection.selectInRect({0, 0, 99, 99});
        EXPECT_EQ(signals, 2);
    }
    EXPECT_EQ(history.position(), 1u);

    EXPECT_THROW(runAsStep(*setup, "Fails", [&] { selection.deleteSelected(), throw quor::Exception("No"); }),
                 quor::Exception);
    EXPECT_EQ(selected(), "AB");
}

TEST_F(GaugeSelections, ALookAtAnotherGaugeLeavesWhatCanBeRedone) {
    selection.add(*named('A'));
    selection.deleteSelected();
    // The deletion can now be redone. Recording the next selections would throw it away, so they
    // leave the position at 1, and a later undo of the deletion brings back A, not D.
    history.undo();
    selection.selectOnly(list("C"));
    selection.selectNext();
    EXPECT_EQ(selected(), "D");
    EXPECT_EQ(history.position(), 1u);
    history.redo();
    EXPECT_EQ(model.root().childCount(), 3u);
    EXPECT_EQ(selected(), "");
    history.undo();
    EXPECT_EQ(selected(), "A");
    history.undo();
    EXPECT_EQ(selected(), "");
}

TEST_F(GaugeSelections, AListenerCannotSpoilWhatIsToBeRedone) {
    selection.add(*named('A'));
    // Connected after A was added, this first runs during the undo. Its change must not stick,
    // since a new step there would cost the redo.
    selection.changed.connect(this, [&] { selection.add(*named('B')); });
    history.undo();
    EXPECT_EQ(selected(), "");
    EXPECT_TRUE(history.canRedo());
}

TEST_F(GaugeSelections, UndoingACommandBringsBackWhatWasSelected) {
    struct Case {
        const char* names;
        std::function<void()> command;
        const char *step, *tree, *selected;
    };
    const auto group = [&] { selection.groupSelected(); };
    // Each row starts from the tree the row before left, and empty names keep the selection.
    // Groups and raised gauges follow the page order: CA becomes (AC) and DB ends as BD. C and D
    // have different parents, so lowering them follows C, turning (AC) into (CA), and D drops out
    // of the selection.
    const std::vector<Case> cases = {
        {"CA", group, "Group Gauges", "(AC)BD", "(AC)"},
        {"B", group, "Group Gauges", "(AC)(B)D", "(B)"},
        {"", [&] { selection.ungroupSelected(); }, "Ungroup Gauges", "(AC)BD", "B"},
        {"B", [&] { selection.raiseSelection(); }, "Raise Selection", "(AC)DB", "B"},
        {"B", [&] { selection.lowerSelectionToBottom(); }, "Lower Selection to Bottom", "B(AC)D", "B"},
        {"DB", [&] { selection.raiseSelectionToTop(); }, "Raise Selection to Top", "(AC)BD", "BD"},
        {"CD", [&] { selection.lowerSelection(); }, "Lower Selection", "(CA)BD", "C"},
        {"B", [&] { selection.deleteSelected(); }, "Delete Gauge", "(CA)D", ""},
        {"AD", [&] { selection.deleteSelected(); }, "Delete Gauges", "(C)", ""},
        {"C", [&] { model.clear(); }, "Delete Gauges", "", ""},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.step);
        if (*each.names) selection.selectOnly(list(each.names));
        const std::string before = selected();
        EXPECT_TRUE(isOneUndoStep(*setup, each.command));
        EXPECT_EQ(lastStep(), each.step);
        EXPECT_EQ(outline(), each.tree);
        EXPECT_EQ(selected(), each.selected);
        signals = 0;
        history.undo();
        EXPECT_EQ(selected(), before);
        // Even where the same gauge stays selected, as when B is raised, undo owes one signal
        // because the order has changed.
        EXPECT_EQ(signals, 1);
        history.redo();
    }
}

TEST_F(GaugeSelections, UndoPassesAPageThatHasGone) {
    BarePage second(*setup, 2);
    auto gone = std::make_unique<BoxModel>(second);
    gone->gaugeSelection().add(*gone->createGauge(GAUGE_SHAPE, {0, 0, 9, 9}));
    // Destroyed at the end of the test, after the model and the selection it refers to, so its end
    // must cope with their absence.
    const GaugeSelectionUndo outlives(gone->gaugeSelection());
    gone.reset();
    history.moveTo(0);
    history.moveTo(2);
    EXPECT_EQ(history.position(), 2u);
}

TEST_F(GaugeSelections, RandomEditsComeBackWithTheirSelectionAndPicture) {
    // A fresh model loaded from the same page must agree with the live one, which shows at once
    // when an edit missed the stored items.
    const auto look = [&] {
        BoxModel fresh(page);
        fresh.reload();
        EXPECT_EQ(outline(), outline(fresh.root()));
        EXPECT_EQ(pictureOf(model), pictureOf(fresh));
        return std::tuple(outline(), selection.modelSelection().toJson(model), pictureOf(model));
    };
    // A fixed seed makes a failure repeatable. Calls inside braces are evaluated left to right, so
    // the order of the draws is fixed too.
    std::mt19937 random(35);
    const auto any = [&] {
        const GaugeList all = model.allGauges();
        return all.empty() ? model.root().shared_from_this() : all[random() % all.size()];
    };
    const auto paste = [&] {
        if (model.allGauges().size() > 25) return;
        const SetupUndoScope step(*setup, "Paste");
        selection.selectOnly(GaugeCopyData(selection.gauges()).paste(*any()));
    };
    const std::vector<std::function<void()>> edits = {
        [&] { selection.add(*any()); },
        [&] { selection.selectOnly({any(), any()}); },
        [&] { selection.groupSelected(); },
        [&] { selection.ungroupSelected(); },
        [&] { selection.raiseSelection(); },
        [&] { selection.lowerSelectionToBottom(); },
        [&] { random() % 3 ? paste() : void(selection.deleteSelected()); },
        [&] { selection.beginDrag().moveBy({int(random() % 41) - 20, int(random() % 41) - 20}); },
        [&] {
            selection.beginDrag().resizeTo({5, 5, int(20 + random() % 200), 90}, Edge::Right | Edge::Bottom);
        },
        [&] { model.insertGauges(quor::ModelDrop::Before, *any(), selection.gauges()); },
        [&] { addBox("N", {int(random() % 200), int(random() % 100), 30, 30}); },
    };
    std::vector looks{look()};
    while (looks.size() < 200) {
        edits[random() % edits.size()]();
        // looks[i] is the state at history position i. An edit adds at most one step; then the
        // position equals the size and the new state is appended. An edit without a step appends
        // nothing, so 200 states mean 199 steps.
        ASSERT_LE(history.position(), looks.size());
        if (history.position() == looks.size()) looks.push_back(look());
    }
    while (history.canUndo()) {
        history.undo();
        ASSERT_EQ(look(), looks[history.position()]) << "back at " << history.position();
    }
    while (history.canRedo()) {
        history.redo();
        ASSERT_EQ(look(), looks[history.position()]) << "again at " << history.position();
    }
}

TEST_F(GaugeDrags, SnapDownAndStayInsideTheDisplay) {
    struct Case {
        wxPoint start, wanted, made;
        uint32_t grid = 5;
    };
    const int lastLeft = int(setup->getDisplayType().width) - 30;
    // With a grid of 5, 12 + 4 = 16 snaps down to 15, a move of 3, while y is not moved and stays
    // at 13, off the grid. Targets beyond an edge stop at the display's border, and a grid of 0
    // turns snapping off.
    for (const Case& each : std::vector<Case>{{{12, 13}, {4, 0}, {3, 0}},
                                              {{12, 13}, {0, 9}, {0, 7}},
                                              {{12, 13}, {-14, -90}, {-12, -13}},
                                              {{12, 13}, {9999, 0}, {lastLeft - 12, 0}},
                                              {{12, 13}, {4, 1}, {4, 1}, 0}}) {
        named('A')->setRect({each.start, wxSize(30, 40)});
        selection.selectOnly(list("A"));
        selection.drag().gridSize = each.grid;
        EXPECT_EQ(selection.beginDrag().moveBy(each.wanted), each.made);
        EXPECT_EQ(selection.drag().bounds(), wxRect(each.start + each.made, wxSize(30, 40)));
        EXPECT_EQ(selection.bounds(), selection.drag().bounds());
    }
}

TEST_F(GaugeDrags, MoveAMemberOnceAndPutAllBack) {
    const auto group = model.group(list("BC"));
    const auto centred = addBox("T", {200, 100, 31, 20}, GAUGE_TEXT);
    // B is selected by itself and through its group, but must move once: from (60, 20) to (70,
    // 40).
    selection.selectOnly({named('B'), group, centred});
    const wxRect before = selection.bounds(), text = centred->boundingRect();
    GaugeDrag& drag = selection.beginDrag();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { drag.moveBy({10, 20}); }));
    EXPECT_EQ(named('B')->position(), wxPoint(70, 40));
    EXPECT_EQ(selection.hitTest({75, 45}), named('B'));
    EXPECT_EQ(selection.hitTest({105, 45}), group);

    drag.resizeTo({0, 0, 50, 50}, {});
    drag.cancel();
    EXPECT_EQ(selection.bounds(), before);
    EXPECT_EQ(group->boundingRect(), wxRect(60, 20, 80, 40));
    EXPECT_EQ(centred->boundingRect(), text);

    model.deleteGauges({centred});
    EXPECT_EQ(drag.moveBy({5, 0}), wxPoint(5, 0));
    drag.cancel();
}

TEST_F(GaugeDrags, ResizeInProportionAndSnapTheDraggedEdges) {
    named('A')->setRect({0, 0, 10, 10});
    named('B')->setRect({10, 0, 10, 10});
    selection.selectOnly({model.group(list("AB"))});
    GaugeDrag& drag = selection.beginDrag();
    // Only dragged edges snap. Left 12 and top 13 go to 10 while right 52 and bottom 53 stay,
    // giving 42 x 43; dragging the other two takes them to 50, giving 38 x 37.
    EXPECT_EQ(drag.resizeTo({12, 13, 40, 40}, Edge::Left | Edge::Top), wxRect(10, 10, 42, 43));
    EXPECT_EQ(drag.resizeTo({12, 13, 40, 40}, Edge::Right | Edge::Bottom), wxRect(12, 13, 38, 37));
    EXPECT_EQ(drag.resizeTo({-2, 13, 40, 40}, Edge::Left).x, -5);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { drag.resizeTo({0, 0, 40, 10}, {}); }));
    EXPECT_EQ(named('A')->boundingRect(), wxRect(0, 0, 20, 10));
    EXPECT_EQ(named('B')->boundingRect(), wxRect(20, 0, 20, 10));

    // Each drag starts from the rounded result of the last one, and the bounds must still match
    // the request without drift.
    for (int width = 39; width > 20; --width) {
        selection.beginDrag().resizeTo({0, 0, width, 10}, {});
        EXPECT_EQ(selection.bounds(), wxRect(0, 0, width, 10));
    }
}

TEST_F(GaugeDrags, LeaveTheDirectionAloneThatIsNotResized) {
    named('A')->setRect({0, 0, 10, 10});
    named('B')->setRect({10, 20, 10, 10});
    selection.selectOnly(list("AB"));
    selection.beginDrag().resizeTo({0, 0, 40, 30}, {});
    EXPECT_EQ(named('B')->boundingRect(), wxRect(20, 20, 20, 10));
    // Edges are scaled, then rounded: B's left 20 x 41 / 40 = 20.5 becomes 21 and its right 40
    // becomes 41, so the width stays 20.
    selection.beginDrag().resizeTo({0, 0, 41, 60}, {});
    EXPECT_EQ(named('B')->boundingRect(), wxRect(21, 40, 20, 20));
}
