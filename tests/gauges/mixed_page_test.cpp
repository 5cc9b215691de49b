/*
 * Runs random and extreme edits on pages of mixed gauge types and checks that the model shown in
 * the editor, the stored setup and the undo history agree. The central check compares a text
 * description of the live model with one from a second model loaded afresh from the same page, so
 * a model that updates itself wrongly after an edit shows up at once. Other tests compare pictures
 * drawn on several threads, paste a graph into other setups, and load groups nested a thousand
 * deep.
 */
#include <future>
#include <random>

#include "gauges/gauge_copy_data.h"
#include "gauges/gauge_selection.h"
#include "gauges/types/drawn_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_file.h"
#include "setup/store/item_uuid.h"

// Pages with gauges of the real types, which compute their own sizes, and have lists and inputs.

namespace {

using Edge = GaugeEdge;

// The seed fixes the series of random numbers, so a failing run can be repeated from the seed in
// its trace. Groups are left out of the codes because the tests make them by grouping gauges.
struct MixedPage : DrawnSetup {
    explicit MixedPage(unsigned seed = 0) : random(seed) {
        addChannel("Oil");
        for (const GaugeType& type : gaugeTypes())
            if (type.make && type.code != GAUGE_GROUP) codes.push_back(type.code);
    }

    // Includes the upper limit: upTo(3) gives 0 to 3. The limit must not be -1, which would make
    // the divisor zero.
    int upTo(int most) { return int(random() % (most + 1)); }
    wxRect anyRect() { return {upTo(700), upTo(400), 20 + upTo(150), 20 + upTo(100)}; }
    // Falls back to the root on an empty page, so callers always get a gauge, though perhaps one
    // without a parent.
    std::shared_ptr<Gauge> any() {
        const GaugeList all = model.allGauges();
        return all.empty() ? model.root().shared_from_this() : all[upTo(int(all.size()) - 1)];
    }
    // Looks the channel up by its current name, so whoever renames it must update channelName too.
    UnifiedChannel& oil() const { return *channels.findByName(channelName); }
    void connect(Gauge& gauge) { gauge.setInputChannel(oil().firstMatching(ChannelFlag::Numeric)); }

    // A gauge without a property of this key is left alone, which makes the edit a step that
    // changes nothing.
    void type(const char* key) {
        if (quor::Property* const found = findProperty(*any(), key)) found->setVariant(upTo(900));
    }

    /// Returns a line of text for each gauge.
    static std::string describe(const GaugeModel& gauges) {
        std::ostringstream text;
        for (const auto& gauge : gauges.allGauges()) {
            // The root has no item, so gauges directly on the page are described as being in -1.
            text << gauge->type().classId << ' ' << gauge->name().toUtf8() << " in "
                 << (gauge->parent()->item() ? gauge->parent()->depthOrder() : -1) << " at "
                 << gauge->boundingRect() << '\n';
        }
        return text.str();
    }
    // Loads a second model from the same page, without touching the live one.
    std::string describeAfresh() {
        GaugeModel fresh(page);
        fresh.reload();
        return describe(fresh);
    }

    std::mt19937 random;
    std::vector<uint16_t> codes;
    quor::String channelName = "Oil";
    GaugeSelection& selection = model.gaugeSelection();
};

} // namespace

TEST(MixedPages, EachEditIsOneStepAndLeavesWhatLoadingGives) {
    for (unsigned seed = 0; seed < 4; ++seed) {
        MixedPage on(seed);
        GaugeSelection& selection = on.selection;
        const std::vector<std::pair<const char*, std::function<void()>>> edits = {
            {"add", [&] { on.addGauge(on.codes[on.upTo(int(on.codes.size()) - 1)], on.anyRect()); }},
            {"select", [&] { selection.selectOnly({on.any(), on.any()}); }},
            {"group", [&] { selection.groupSelected(); }},
            {"ungroup", [&] { on.upTo(1) && selection.ungroupSelected(); }},
            {"delete", [&] { on.upTo(3) == 0 && selection.deleteSelected(); }},
            {"paste",
             [&] {
                 // Keeps the page small, since pasting a selection over and over could multiply
                 // the gauges.
                 if (on.model.allGauges().size() < 15) GaugeCopyData(selection.gauges()).paste(*on.any());
             }},
            {"move", [&] { selection.beginDrag().moveBy({on.upTo(400) - 200, on.upTo(400) - 200}); }},
            {"resize", [&] { selection.beginDrag().resizeTo(on.anyRect(), Edge::Right | Edge::Bottom); }},
            {"width", [&] { on.type("gauge/width"); }},
            {"height", [&] { on.type("gauge/height"); }},
            {"left", [&] { on.type("gauge/left"); }},
            {"drop", [&] { on.model.insertGauges(quor::ModelDrop::After, *on.any(), selection.gauges()); }},
            {"input",
             [&] {
                 if (const auto gauge = on.any(); !gauge->asGroup()) on.connect(*gauge);
             }},
            {"rename",
             [&] {
                 const quor::String name = on.channelName == "Oil" ? "Oil pressure" : "Oil";
                 on.oil().rename(name);
                 on.channelName = name;
             }},
        };
        // Maps an undo position to the description and tree hash found there. An edit that adds no
        // step just writes its position's entry again.
        std::map<int, std::pair<std::string, uint64_t>> states;
        for (int count = 0; count < 120; ++count) {
            // The first six edits add gauges, so that the random ones have something to work on.
            const auto& [name, edit] = edits[count < 6 ? 0 : on.upTo(int(edits.size()) - 1)];
            const int before = on.setup->getUndoPosition();
            const std::string former = on.describe(on.model);
            edit();
            SCOPED_TRACE(testing::Message() << "seed " << seed << ", edit " << count << ": " << name);
            // Reads the properties before the checks below, so a change to the setup caused by
            // merely building them would count against the edit.
            on.any()->properties();
            EXPECT_LE(on.setup->getUndoPosition(), before + 1);
            ASSERT_EQ(on.describe(on.model), on.describeAfresh());
            states[on.setup->getUndoPosition()] = {on.describe(on.model), treeHash(*on.setup)};
        }
        EXPECT_TRUE(reopensUnmodified(*on.setup));
        // Goes back from the newest state to the oldest, comparing the live model, not a reloaded
        // one, after the undo steps.
        for (auto state = states.rbegin(); state != states.rend(); ++state) {
            while (on.setup->getUndoPosition() > state->first) on.history.undo();
            EXPECT_EQ(treeHash(*on.setup), state->second.second);
            EXPECT_EQ(on.describe(on.model), state->second.first) << "undo seed " << seed;
        }
        // The map is sorted by position, so this replays the states forwards. Without canRedo() a
        // position that can't be reached would loop forever.
        for (const auto& [position, state] : states) {
            while (on.setup->getUndoPosition() < position && on.history.canRedo()) on.history.redo();
            EXPECT_EQ(on.describe(on.model), state.first) << "redo seed " << seed;
        }
    }
}

TEST(MixedPages, EightWorkersDrawWhatTheEditorShows) {
    MixedPage on;
    for (const uint16_t code : on.codes) on.connect(*on.addGauge(code, on.anyRect()));
    on.model.group({on.any(), on.any(), on.any()});
    on.model.reload();
    // The order matters: workers use isSmooth as the index, false for 0 and true for 1.
    const wxImage shown[] = {on.picture(false), on.picture(true)};
    const TemporaryFolder folder;
    const std::string path = withFileExtension(*on.setup, (folder.path / "saved").string()).toUtf8();
    on.setup->saveCopy(path);

    std::vector<std::future<bool>> workers;
    for (int count = 0; count < 8; ++count) {
        // Each worker opens its own setup and builds its own model, so they share just the path
        // and the pictures, which they only read. Both outlive the futures, whose destructors wait
        // for their threads.
        workers.push_back(std::async(std::launch::async, [&, isSmooth = count % 2 == 1] {
            const auto opened = ::Setup::openPreview(path);
            BarePage page(*opened, 1);
            GaugeModel model(page);
            model.reload();
            return hasSamePixels(drawnPage(model, isSmooth), shown[isSmooth]);
        }));
    }
    for (auto& worker : workers) EXPECT_TRUE(worker.get());
}

TEST(MixedPages, TheEntriesOfACopyKeepTheirFiltersAndSourcesInAnotherSetup) {
    const auto traceOf = [](const Gauge& graph) {
        // The trace is the last item of the graph's group, which is the one that addGraph()
        // appends.
        return InputModifierChain(graph.item()->getGroup(TID_GROUP)->items().back(), RID_CHANNEL);
    };
    const auto addGraph = [&](MixedPage& on, const char* source) {
        // Joins the gauge, its trace, the source and the filter in one undo step.
        const SetupUndoScope step(*on.setup, "Add graph");
        const auto graph = on.addGauge(GAUGE_GRAPH);
        graph->item()->getGroup(TID_GROUP)->append();
        traceOf(*graph).setSource(on.setup->findChannelItem(source));
        traceOf(*graph).addFilter();
        return graph;
    };
    MixedPage home, empty, crowded;
    const auto original = addGraph(home, "Oil");
    crowded.addChannel("Water");
    addGraph(crowded, "Water"); // its filter has the name of the original's
    GaugeCopyData data({original});

    // The targets are the original's own setup, one with only the channel, and one where the
    // filter's name is taken. In the last two the source must be found as their own "Oil".
    for (MixedPage* const on : {&home, &empty, &crowded}) {
        // Counted before pasting: one more output afterwards means that the copy brought its own
        // filter instead of sharing one.
        const uint32_t outputs = on->info->itemCount(TID_OUTPUT);
        EXPECT_TRUE(isOneUndoStep(*on->setup, [&] { data.paste(on->model.root()); }));
        const InputModifierChain copy = traceOf(*on->model.allGauges().back());
        EXPECT_EQ(copy.source(), on->setup->findChannelItem("Oil"));
        EXPECT_EQ(copy.filters().size(), 1u);
        EXPECT_EQ(on->info->itemCount(TID_OUTPUT), outputs + 1);
    }
}

TEST(MixedPages, GroupsThatAFileNestsEndlesslyLoadAndDraw) {
    constexpr size_t count = 1000;
    MixedPage on;
    {
        // The items are written directly, without undo steps, as if they came from a file.
        const NoUndoScope unnoticed(*on.setup);
        const GaugeUpdateScope update(*on.setup);
        quor::RCPtr<SetupItem> outer;
        for (size_t level = 0; level < count; ++level) {
            const auto item = on.page.item()->getGroup(TID_GAUGE)->append();
            item->insertValueT<uint16_t>(VID_GAUGE, GAUGE_GROUP);
            item->setUtf8(VID_UUID_STR, newUuidText());
            // Links the group to the one made just before it. The first has no parent, so the
            // chain would put the last group 999 levels deep.
            if (outer) setXref(*item, RID_PARENT_GROUP, VID_UUID_STR, *outer);
            outer = item;
        }
    }
    EXPECT_EQ(on.model.allGauges().size(), count);
    int deepest = 0;
    for (const auto& gauge : on.model.allGauges()) {
        int nesting = 0;
        // Stops at the root, which has no parent, so a gauge directly on the page counts as 0.
        for (const Gauge* above = gauge->parent(); above->parent(); above = above->parent()) ++nesting;
        deepest = std::max(deepest, nesting);
    }
    // Nesting is cut off at the limit, yet the size check above shows that no gauge is dropped for
    // it.
    EXPECT_EQ(deepest, GaugeModel::deepestNesting);
    on.picture();
    EXPECT_NE(findProperty(*on.model.root().childAt(0), "gauge/name"), nullptr);
}
