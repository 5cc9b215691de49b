/*
 * Checks how a splitter divides its space between two children, and the state and size rules of a
 * single component, all without windows. The components carry a minimum, a best size and a
 * priority; the splitter gets a rect and the wanted sizes, and the children's rects show the
 * result. Later setRect() calls change the total, and measure() brings the splitter's own minimum
 * and state up to date after a child was hidden or shown.
 */
#include "docking/dock_splitter.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace {

/// A component without windows. Each test sets its sizes and its priority.
class Leaf final : public DockComponent {
  public:
    // Both axes get the same values, so a test can split in either direction. As measure() does
    // nothing, these values stay in force when a splitter measures its children.
    explicit Leaf(int min = 0, int best = -1, int priority = 0) {
        for (auto* axis : {&layout.horizontal, &layout.vertical}) {
            axis->min = min;
            axis->best = best;
        }
        layout.priority = priority;
    }
    void measure() override {}
    void applyLayout() override {}
    void show(bool) override {}
    bool dock(IDragDockSource&, DockPosition) override { return false; }
    void serialize(quor::Archive&) override {}
};

// The rect is exactly as wide as both sizes together, so the sizes can be met unless a child's
// minimum prevents it. Only the widths are divided; both children get the full height of 50.
quor::RefCountedGuardedPtr<DockSplitter> split(const DockComponentPtr& first, const DockComponentPtr& second,
                                               int firstSize, int secondSize) {
    const quor::RefCountedGuardedPtr<DockSplitter> splitter = new DockSplitter;
    splitter->setChildren(first, second, DockSplit::SideBySide);
    splitter->setRect({0, 0, firstSize + secondSize, 50});
    splitter->setSizes(firstSize, secondSize);
    return splitter;
}

TEST(DockSplitter, GivesAChangeToTheHigherPriorityOrSharesIt) {
    // With equal priorities the proportion 1:2 stays, so 600 gives 200 and 400. Otherwise the
    // whole change goes to the higher priority: at 600, the extra 300 make the first child 400
    // wide. In the last case 150 have to go, but the first child has only 100, so the second gives
    // up the other 50.
    const struct {
        int firstPriority, secondPriority;
        int width;
        int first, second; // the new widths of the children, which were 100 and 200
    } cases[] = {
        {0, 0, 600, 200, 400}, {1, 0, 600, 400, 200}, {0, 1, 600, 100, 500},
        {0, 0, 150, 50, 100},  {1, 0, 250, 50, 200},  {1, 0, 150, 0, 150}, // it can't shrink by 150
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(testing::Message() << entry.firstPriority << entry.secondPriority << " " << entry.width);
        const DockComponentPtr first = new Leaf(0, -1, entry.firstPriority);
        const DockComponentPtr second = new Leaf(0, -1, entry.secondPriority);
        const auto splitter = split(first, second, 100, 200);
        splitter->setRect({0, 0, entry.width, 50});
        EXPECT_EQ(first->rect(), wxRect(0, 0, entry.first, 50));
        EXPECT_EQ(second->rect(), wxRect(entry.first, 0, entry.second, 50));
    }
}

TEST(DockSplitter, KeepsTheProportionThroughManyChanges) {
    const DockComponentPtr first = new Leaf;
    const DockComponentPtr second = new Leaf;
    const auto splitter = split(first, second, 333, 666);
    // Rounding each step from the previous widths would add up errors, and at width 0 the widths
    // hold no proportion at all. The result is 333 again only if the splitter remembers the sizes
    // that were set.
    for (int width = 998; width > 0; --width) splitter->setRect({0, 0, width, 50});
    splitter->setRect({0, 0, 0, 0});
    splitter->setRect({0, 0, 999, 50});
    EXPECT_EQ(first->rect().width, 333);
}

TEST(DockSplitter, KeepsMinimumsTheFirstOnesBefore) {
    // With equal priorities the first child's minimum wins: 150 and 250 don't fit into 300, so the
    // children get 150 each. It can't exceed the total, so 400 becomes 300. When the first child
    // has the higher priority, the second one's minimum comes first: 250 leaves 50 for the first,
    // and 50 leaves 250. If both minimums fit, as 150 and 50 do, both are kept.
    const struct {
        int firstMin, secondMin;
        int first; // the first child's share of 300, when 100 is asked for
        int firstPriority = 0;
    } cases[] = {{150, 0, 150},     {0, 250, 50},      {150, 250, 150},  {400, 0, 300},
                 {150, 250, 50, 1}, {400, 50, 250, 1}, {150, 50, 150, 1}};
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.firstMin);
        const DockComponentPtr first = new Leaf(entry.firstMin, -1, entry.firstPriority);
        const DockComponentPtr second = new Leaf(entry.secondMin);
        const auto splitter = split(first, second, 100, 200);
        EXPECT_EQ(first->rect().width, entry.first);
        EXPECT_EQ(second->rect().width, 300 - entry.first);
    }
}

TEST(DockSplitter, GivesBackWhatAMinimumTook) {
    const DockComponentPtr tool = new Leaf(10);
    const DockComponentPtr document = new Leaf(300, -1, 1);
    const auto splitter = split(tool, document, 100, 400);
    // The document takes the changes until it reaches 300, and from there the tool gives way: it
    // is 50 wide at 350 and 20 at 320. At 500 it has to get its 100 back, so what a minimum took
    // must not replace the wanted size.
    for (const int width : {350, 320, 350, 500}) {
        splitter->setRect({0, 0, width, 50});
        EXPECT_EQ(document->rect().width, std::max(width - 100, 300));
    }
    EXPECT_EQ(tool->rect().width, 100);
}

TEST(DockSplitter, PutsAComponentBesideItsChild) {
    // The tool gets its best size of 80 on the side where it is added, and the document keeps the
    // rest: 200 - 80 = 120 high, or 400 - 80 = 320 wide.
    const struct {
        DockPosition position;
        wxRect old, added; // in 400 x 200 pixels; the new one has the best size 80
    } cases[] = {
        {DockTop, {0, 80, 400, 120}, {0, 0, 400, 80}},
        {DockLeft, {80, 0, 320, 200}, {0, 0, 80, 200}},
        {DockRight, {0, 0, 320, 200}, {320, 0, 80, 200}},
        {DockBottom, {0, 0, 400, 120}, {0, 120, 400, 80}},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.position);
        const DockComponentPtr document = new Leaf(0, -1, 1);
        const DockComponentPtr tool = new Leaf(0, 80);
        document->setRect({0, 0, 400, 200});
        const quor::RefCountedGuardedPtr<DockSplitter> splitter = new DockSplitter;
        splitter->setRect({0, 0, 400, 200});
        splitter->setChild(document);
        // A splitter places its children side by side or one above the other, so it has to refuse
        // a position inside. The refusal must leave the place free for the next call.
        EXPECT_FALSE(splitter->insertAt(tool, DockInside));
        EXPECT_TRUE(splitter->insertAt(tool, entry.position));
        // Both places are taken by now, so a third component is refused.
        EXPECT_FALSE(splitter->insertAt(new Leaf, DockTop));
        EXPECT_EQ(document->rect(), entry.old);
        EXPECT_EQ(tool->rect(), entry.added);
    }
}

TEST(DockSplitter, GivesEverythingToTheOnlyDockedChild) {
    const DockComponentPtr first = new Leaf(10);
    const DockComponentPtr second = new Leaf(20);
    const auto splitter = split(first, second, 100, 200);
    first->hideComponent();
    // Measuring again drops the hidden child's 10 from the splitter's minimum, which leaves the 20
    // of the second.
    splitter->measure();
    splitter->setRect({0, 0, 400, 50});
    EXPECT_EQ(second->rect(), wxRect(0, 0, 400, 50));
    EXPECT_EQ(splitter->layoutInfo().horizontal.min, 20);

    second->hideComponent();
    splitter->measure();
    // With no docked child left, the splitter counts as hidden itself.
    EXPECT_EQ(splitter->state(), DockStateHidden);
    first->showComponent(true);
    second->showComponent(true);
    splitter->measure();
    EXPECT_EQ(splitter->state(), DockStateDocked);
    // Side by side, the minimums add up: 10 + 20 = 30.
    EXPECT_EQ(splitter->layoutInfo().horizontal.min, 30);
    splitter->setRect({0, 0, 300, 50});
    // The division into 100 and 200 has to survive the time in which one child had all the space.
    EXPECT_EQ(first->rect().width, 100);
}

TEST(DockComponent, ReturnsToWhereItWas) {
    // Auto-hiding isn't remembered by unhiddenState(), which gives docked, but floating is. The
    // state before a drag is the last one other than moving, so it can be hidden even where
    // unhiddenState() gives floating.
    const struct {
        std::vector<DockState> states;
        DockState unhidden, beforeDrag;
    } cases[] = {
        {{DockStateAutoHidden, DockStateHidden}, DockStateDocked, DockStateHidden},
        {{DockStateFloating, DockStateHidden}, DockStateFloating, DockStateHidden},
        {{DockStateFloating, DockStateHidden, DockStateMoving}, DockStateFloating, DockStateHidden},
        {{DockStateAutoHidden, DockStateMoving}, DockStateDocked, DockStateAutoHidden},
    };
    for (const auto& entry : cases) {
        const DockComponentPtr component = new Leaf;
        for (const auto state : entry.states) component->setState(state);
        EXPECT_EQ(component->unhiddenState(), entry.unhidden);
        EXPECT_EQ(component->stateBeforeDrag(), entry.beforeDrag);
    }
}

TEST(DockComponent, KeepsItsSizeWithinItsLimits) {
    // A size never falls below 2, even with a minimum of 0. The minimum wins over a smaller
    // maximum, so 10 becomes 50 in the third case. A maximum of 2 doesn't limit at all, and 4000
    // stays 4000.
    const struct {
        int min, max, wanted, size;
    } cases[] = {{0, 3000, 0, 2}, {0, 3000, 4000, 3000}, {50, 0, 10, 50}, {0, 2, 4000, 4000}};
    for (const auto& entry : cases) {
        const DockComponentPtr component = new Leaf;
        DockLayoutInfo info;
        for (auto* axis : {&info.horizontal, &info.vertical}) {
            axis->min = entry.min;
            axis->max = entry.max;
        }
        component->setLayoutInfo(info);
        // Only the size is adjusted; the position (5, 6) has to come back unchanged.
        EXPECT_EQ(component->constrainSize({5, 6, entry.wanted, entry.wanted}),
                  wxRect(5, 6, entry.size, entry.size));
    }
}

} // namespace
