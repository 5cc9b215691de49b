/*
 * Runs each drawable gauge type through the same checks: resizing, adding, editing, undo, saving
 * and drawing with damaged values. RandomEdits supplies the edits; it picks values by the C++ type
 * of a property, so a new gauge type is covered as soon as it is in the table. The usual path is
 * to add a gauge, edit its rows, and compare pictures, row texts or hashes of the setup before and
 * after. Random numbers come from fixed seeds, so a failure can be repeated. Preview rows are kept
 * apart, since no setup stores them.
 */
#include <cmath>
#include <filesystem>
#include <functional>
#include <map>
#include <random>
#include <set>

#include "gauges/gauge_selection.h"
#include "gauges/types/drawn_setup.h"
#include "gauges/types/text_base_gauge.h"
#include "setup/model/setup_file.h"
#include "setup/sensors/colour_gradient.h"

// These tests apply to every type in the table.

namespace {

std::vector<uint16_t> drawnTypes() {
    std::vector<uint16_t> codes;
    for (const GaugeType& type : gaugeTypes())
        if (type.make && type.code != GAUGE_GROUP) codes.push_back(type.code);
    return codes;
}

bool isPreviewRow(const quor::Property& row) {
    return row.getName().Contains(L"Preview");
}

// Returns names rather than pointers to rows, because an edit may add or remove rows while a
// caller walks through the list.
std::vector<std::string> namesOfRows(Gauge& gauge) {
    std::vector<std::string> names;
    for (const FlatProperty& row : gauge.properties().list().rows())
        if (!isPreviewRow(*row.property)) names.push_back(row.property->getName().toUtf8());
    return names;
}

/// Returns the item's values of one byte, by their numbers.
std::map<uint16_t, uint64_t> switchesOf(const SetupItem& item) {
    std::map<uint16_t, uint64_t> values;
    for (const uint16_t vid : item.getValueList())
        if (item.getValueSize(vid) == 1) values[vid] = item.getInteger(vid);
    return values;
}

// Applies random edits to a gauge. The same seed gives the same edits as long as the calls keep
// their order, since all of them draw from one generator. The channel and the graphic exist from
// the start, so that properties which refer to one have something to choose.
struct RandomEdits : DrawnSetup {
    explicit RandomEdits(unsigned seed) : random(seed) {}

    std::mt19937 random;
    SetupChannel& oil = addChannel("Oil");
    const quor::GuardedPtr<Graphic> logo = addGraphic("logo.png", plainImage({50, 30}, {200, 0, 0}));

    // Includes the upper bound: upTo(3) gives 0 to 3. The argument must not be negative, as -1
    // would divide by zero. The plain remainder keeps the sequence the same with every standard
    // library, which std::uniform_int_distribution doesn't promise.
    int upTo(int most) { return static_cast<int>(random() % (most + 1)); }

    template <class Value>
    bool offer(quor::Property& row, const Value& value) {
        // The cast gives null for a property of another type. The returned pointer then counts as
        // false, and the caller offers the next type.
        auto* const typed = dynamic_cast<quor::TypedProperty<Value>*>(&row);
        if (typed) typed->assignValue(value);
        return typed;
    }

    /// Assigns a random value that the property's type accepts.
    void edit(quor::Property& row) {
        ColourGradient gradient;
        gradient.setStyle(ColourGradient::Style(upTo(12)));
        gradient.useGaugeRange = upTo(1);
        gradient.direction = ColourGradient::Direction(upTo(3));
        const quor::ColourRgba colour{uint8_t(random()), uint8_t(random()), uint8_t(random())};
        // The chain ends at the first type that fits, so one value at most is assigned. The types
        // of the arguments do the choosing: a comparison offers a bool, and a division by 4.0
        // offers a double between 0 and 100 in quarters, such as 37 / 4.0 = 9.25.
        if (offer(row, upTo(1) == 0) || offer(row, colour) || offer(row, gradient) ||
            offer(row, upTo(400) / 4.0) || offer(row, GaugeFont("Arial", uint16_t(8 + upTo(12)))) ||
            offer(row, quor::GuardedPtr<SetupChannel>(upTo(3) ? &oil : nullptr)) ||
            offer(row, ColourMode(upTo(3))) || offer(row, upTo(2) ? logo : nullptr) ||
            offer(row, graphicSourceForGraphic(logo->item())) ||
            offer(row, quor::String(upTo(1) ? "9.9" : "@name")))
            return;
        try {
            // The choices of an enumeration begin with 0.
            const bool isNumber = row.getStringValue().IsNumber();
            row.setVariant(isNumber ? 1 + upTo(60) : upTo(3));
        } catch (const quor::Exception&) {
            // Lists and filters can't be set this way.
        }
    }

    /// Gives a property another value, if it accepts one. Other properties may appear or disappear with that.
    void changeRow(Gauge& gauge, const std::string& name) {
        std::optional<quor::String> before;
        // A random value can equal the present one, for a check box in half of the cases, so up to
        // eight are tried. The row is looked up again each time, because an edit may have
        // replaced, disabled or removed it. The first pass notes the old text, and a later one
        // returns once the text differs.
        for (int count = 0; count < 8; ++count) {
            quor::Property* const row = findProperty(gauge, name.c_str());
            if (!row || !row->isEnabled()) return;
            const quor::String value = row->getStringValue();
            if (before && value != before) return;
            before = value;
            edit(*row);
        }
    }

    void editSomeRow(Gauge& gauge) {
        const auto& rows = gauge.properties().list().rows();
        // Holds a reference of its own, since the edit may rebuild the list and drop the row while
        // it is still being used.
        const quor::RCPtr<quor::Property> row = rows[upTo(int(rows.size()) - 1)].property;
        if (!isPreviewRow(*row) && row->isEnabled()) edit(*row);
    }

    wxImage reopenedPicture() const {
        // Declared first and thus destroyed last, after the setup that was opened from the folder.
        const TemporaryFolder folder;
        const quor::String path = withFileExtension(*setup, (folder.path / "saved").string());
        // Saves a clone, so that the setup under test keeps its own state and its undo history can
        // still be compared afterwards.
        setup->clone()->saveAs(path);
        const std::shared_ptr<Setup> opened = Setup::openShared(path);
        BarePage openedPage(*opened, 1);
        GaugeModel openedModel(openedPage);
        openedModel.reload();
        // Loading and showing must not correct or add anything, or a file would count as modified
        // as soon as it is opened.
        EXPECT_FALSE(opened->isModified());
        return drawnPage(openedModel);
    }

    /// Changes some values of the item to those that a damaged file may contain.
    void scramble(SetupItem& item) {
        static constexpr double extremes[] = {0, -0.0, 1e-300, -1, 0.3, 7, 1e9, 1e300, -1e300, INFINITY, NAN};
        for (const uint16_t vid : item.getValueList()) {
            const uint32_t size = item.getValueSize(vid);
            // The type has to stay, or another class of gauge would be tested than the one named
            // in the trace. Of the other values, about half are left as they are. Empty values and
            // those longer than 8 bytes don't fit an integer.
            if (vid == VID_GAUGE || vid == VID_FONT_POINT_SIZE || upTo(1) == 0 || size == 0 || size > 8)
                continue;
            // Values of 8 bytes get the bit pattern of an extreme double. Positions mostly stay
            // within 200 pixels, so that the gauge still tends to meet the picture and its drawing
            // code runs. Other integers are small in half of the cases, otherwise random or with
            // all bits set.
            if (size == 8)
                item.setInteger(vid, std::bit_cast<uint64_t>(extremes[upTo(std::size(extremes) - 1)]));
            else if (vid == VID_POSX || vid == VID_POSY)
                item.setInteger(vid, upTo(3) ? upTo(200) : random());
            else
                item.setInteger(vid, upTo(1) ? upTo(9) : upTo(1) ? random() : ~0ull);
        }
        // Groups can hold groups, so the damage goes down through all levels.
        for (const auto& child : item.getGroup(TID_GROUP)->items()) scramble(*child);
    }
};

} // namespace

TEST(EveryGaugeType, FollowsTheHandAtEachEdgeWhileTheOppositeOneStays) {
    using enum GaugeEdge;
    DrawnSetup drawn;
    GaugeSelection& selection = drawn.model.gaugeSelection();
    // With snapping, an edge could stop at the grid instead of at the wanted pixel.
    selection.drag().snapsToGrid = false;
    int resized = 0;
    for (const uint16_t code : drawnTypes()) {
        const auto gauge = drawn.addGauge(code, {300, 150, 100, 100});
        gauge->setRect({{300, 150}, gauge->defaultSize()});
        selection.selectOnly({gauge});
        if (!selection.isResizable()) continue;
        ++resized;
        for (const GaugeEdges edges :
             {GaugeEdges(Left), GaugeEdges(Top), GaugeEdges(Right), GaugeEdges(Bottom), Left | Top,
              Left | Bottom, Right | Top, Right | Bottom}) {
            for (const int way : {-24, 24}) {
                SCOPED_TRACE(testing::Message()
                             << gaugeType(code).classId << ' ' << edges.bits() << ' ' << way);
                const wxRect start = gauge->boundingRect();
                // An edge moves by changing one of these corners while the other stays. For a
                // gauge 100 pixels wide at 300, pulling the left edge by 24 moves first.x to 324
                // and leaves last.x at 400.
                wxPoint first = start.GetPosition(), last = first + start.GetSize(); // behind the last pixel
                (edges.has(Left) ? first.x : last.x) += edges.has(Left | Right) ? way : 0;
                (edges.has(Top) ? first.y : last.y) += edges.has(Top | Bottom) ? way : 0;
                const bool isAcross = edges.has(Left | Right), isAlong = edges.has(Top | Bottom);
                // At the right and the bottom, the rectangle reaches one pixel further than the
                // size expected below: with last.x at 424, it is 125 wide from 300, and the gauge
                // should end up 124 wide.
                selection.beginDrag().resizeTo({first, wxSize(last.x - first.x + edges.has(Right),
                                                              last.y - first.y + edges.has(Bottom))},
                                               edges);
                const wxRect rect = gauge->boundingRect();
                // A row of lights can only grow by one pixel for each light.
                const int slack = code == GAUGE_LIMITER || code == GAUGE_ONSCREEN_LED ? 10 : 1;
                // How far the moved edge is from where it was pulled. A slack of 1 lets just 0
                // pass.
                const int x = edges.has(Left) ? rect.x - first.x : rect.x + rect.width - last.x;
                const int y = edges.has(Top) ? rect.y - first.y : rect.y + rect.height - last.y;
                // At a corner, one edge that follows is enough: a type that stays square can't
                // follow both when the two directions ask for different sizes.
                EXPECT_TRUE((isAcross && std::abs(x) < slack) || (isAlong && std::abs(y) < slack)) << rect;
                // The edge opposite to the pulled one must not move by a single pixel, even where
                // the size was limited or rounded.
                if (isAcross)
                    EXPECT_EQ(edges.has(Left) ? rect.GetRight() : rect.x,
                              edges.has(Left) ? start.GetRight() : start.x);
                if (isAlong)
                    EXPECT_EQ(edges.has(Top) ? rect.GetBottom() : rect.y,
                              edges.has(Top) ? start.GetBottom() : start.y);
                // Goes back to the start, so that the next direction begins with the same bounds
                // and not with the result of this one.
                selection.drag().cancel();
                EXPECT_EQ(gauge->boundingRect(), start);
            }
        }
    }
    // Makes sure that the loop has really tested something, since it skips types that can't be
    // resized.
    EXPECT_GT(resized, 10);
}

TEST(EveryGaugeType, FillsTheSelectionsNewBoundsBesideATextThatKeepsItsSize) {
    DrawnSetup drawn;
    GaugeSelection& selection = drawn.model.gaugeSelection();
    const auto shape = drawn.addGauge(GAUGE_SHAPE, {100, 100, 60, 60}), text = drawn.addGauge(GAUGE_TEXT);
    // Moves by the difference, so the text is drawn from 300,200 wherever it was added.
    text->moveBy(wxPoint(300, 200) - text->drawOrigin());
    const wxSize size = text->size();
    selection.selectOnly({shape, text});
    const wxRect start = selection.bounds();
    // The drags build on each other, as none is cancelled. The last one returns to the original
    // bounds after a wider and a smaller selection. Since the text keeps its size, the shape and
    // the positions have to make up the whole difference.
    for (const wxRect& wanted : {wxRect(100, 100, start.width + 50, 90), wxRect(40, 60, 180, 200), start}) {
        selection.beginDrag().resizeTo(wanted, {});
        EXPECT_EQ(selection.bounds(), wanted);
        EXPECT_EQ(text->size(), size);
    }
}

TEST(EveryGaugeType, IsAddedInOneStepAndShownWithoutAnother) {
    for (const uint16_t display : {DISPLAY_JW6, DISPLAY_JW24}) {
        DrawnSetup drawn(display);
        for (const uint16_t code : drawnTypes()) {
            SCOPED_TRACE(gaugeType(code).classId);
            EXPECT_TRUE(isOneUndoStep(*drawn.setup, [&] { drawn.addGauge(code, {100, 100, 120, 80}); }));
            // Everything that merely shows a gauge runs in here: loading, reading labels,
            // previews, drawing and checking. If one of these wrote a default value into the item,
            // a setup would be modified by looking at it.
            EXPECT_TRUE(changesNothing(*drawn.setup, [&] {
                drawn.model.reload();
                Gauge& gauge = *drawn.model.allGauges().back();
                for (const FlatProperty& row : gauge.properties().list().rows()) {
                    // Lists have no label, since they take the whole width of the form.
                    const quor::String name = row.property->getName();
                    // The ending without its first letter matches both "items" at the start of a
                    // name and "Items" within one.
                    const bool isList = name.EndsWith(L"tems") || name.EndsWith(L"ledRules");
                    EXPECT_TRUE(isList || !row.property->getLabel().empty()) << name.toUtf8();
                    if (isPreviewRow(*row.property)) row.property->setStringValue("7");
                }
                gauge.reloadFromItem();
                drawn.picture();
                drawn.problemsOf(gauge);
            }));
            // Leaves the page empty, so that the next type is drawn and checked alone.
            drawn.model.clear();
        }
    }
}

TEST(EveryGaugeType, LooksTheSameAfterReopeningAndAfterUndo) {
    for (const uint16_t code : drawnTypes()) {
        for (unsigned seed = 0; seed < 2; ++seed) {
            SCOPED_TRACE(testing::Message() << gaugeType(code).classId << ", seed " << seed);
            // Gives each pair of type and seed a sequence of its own: type 7 with seed 1 starts
            // from 701.
            RandomEdits edits(code * 100 + seed);
            edits.addGauge(code, {200, 150, 120, 80});
            // The reload comes before the first picture as it does before the last one, so both
            // show previews in the same state. The gauge is taken from the model after it.
            edits.model.reload();
            const auto gauge = edits.model.allGauges().front();
            const wxImage first = edits.picture();
            const uint64_t firstHash = treeHash(*edits.setup);
            const int start = edits.setup->getUndoPosition();

            for (int count = 0; count < 60; ++count) {
                const int before = edits.setup->getUndoPosition();
                edits.editSomeRow(*gauge);
                // An edit may take no step, if it is refused or changes nothing, but never two; a
                // user would otherwise have to undo twice.
                ASSERT_LE(edits.setup->getUndoPosition(), before + 1);
            }
            // On some types, previews follow the scale. No setup stores them, so they are reset by reloading.
            edits.model.reload();
            const wxImage edited = edits.picture();
            const int end = edits.setup->getUndoPosition();
            // Without this, a type that refuses every edit would pass the comparisons below with
            // nothing compared.
            EXPECT_GT(end, start);
            // Two pictures of an animated page can differ although the setups are equal, so a
            // difference is accepted there.
            EXPECT_TRUE(hasSamePixels(edits.reopenedPicture(), edited) || edits.model.isAnimated());

            for (int step = end; step > start; --step) edits.history.undo();
            // The hash shows remains in the setup that the picture doesn't, such as a value that
            // an undo has left behind.
            EXPECT_EQ(treeHash(*edits.setup), firstHash);
            edits.model.reload();
            EXPECT_TRUE(hasSamePixels(edits.picture(), first));
        }
    }
}

TEST(EveryGaugeType, KeepsNoCopyThatItsItemHasNot) {
    for (const uint16_t code : drawnTypes()) {
        SCOPED_TRACE(gaugeType(code).classId);
        RandomEdits edits(code);
        const auto gauge = edits.addGauge(code, {200, 150, 120, 80});
        // Lists the rows in order as "name=value" lines. A comparison thus also notices a row that
        // has appeared or disappeared.
        const auto rowsOf = [](Gauge& shown) {
            std::string text;
            for (const FlatProperty& row : shown.properties().list().rows())
                if (!isPreviewRow(*row.property))
                    text += row.property->getName().toUtf8() + '=' + row.property->getStringValue().toUtf8() +
                            '\n';
            return text;
        };
        // Compares the gauge with its item in three ways: after undoing the edit, after redoing
        // it, and against a second model that reads the same setup from scratch. A gauge that
        // keeps a value without storing it, or misses a value when it reloads, differs in at least
        // one of them. The edit is in force again at the end, so the edits of successive calls add
        // up.
        const auto expectKept = [&](const std::function<void()>& edit) {
            const std::string first = rowsOf(*gauge);
            const int start = edits.setup->getUndoPosition();
            edit();
            const std::string edited = rowsOf(*gauge);
            const wxRect bounds = gauge->boundingRect();
            const int end = edits.setup->getUndoPosition();

            for (int step = end; step > start; --step) edits.history.undo();
            EXPECT_EQ(rowsOf(*gauge), first) << "does its load() read all that the item holds?";
            for (int step = start; step < end; ++step) edits.history.redo();
            EXPECT_EQ(rowsOf(*gauge), edited);
            // The second page and its model have never seen the edits, so they know no more than
            // what the items hold.
            BarePage page(*edits.setup, 1);
            GaugeModel reopened(page);
            reopened.reload();
            EXPECT_EQ(rowsOf(*reopened.allGauges().front()), edited);
            EXPECT_EQ(reopened.allGauges().front()->boundingRect(), bounds);
        };
        // The names are collected once, before the edits. If an earlier edit has removed a row,
        // changeRow() finds nothing and returns.
        for (const std::string& name : namesOfRows(*gauge))
            expectKept([&] { edits.changeRow(*gauge, name); });
        // Many edits in a row reach combinations of settings that changing one row after the other
        // doesn't.
        expectKept([&] {
            for (int count = 0; count < 80; ++count) edits.editSomeRow(*gauge);
        });
    }
}

TEST(EveryGaugeType, HasANumberOfItsOwnForEachCheckBox) {
    for (const uint16_t code : drawnTypes()) {
        if (code == GAUGE_TXT_MSG) continue; // displays expect a shared number
        SCOPED_TRACE(gaugeType(code).classId);
        RandomEdits edits(code);
        const auto gauge = edits.addGauge(code, {200, 150, 120, 80});
        // For each number, the rows whose edits have changed its value in the item.
        std::map<uint16_t, std::set<std::string>> writers;
        std::set<std::string> boxes;
        for (const std::string& name : namesOfRows(*gauge)) {
            // Check boxes are recognized by their type. The cast also accepts the null pointer for
            // a row that has gone by now.
            if (dynamic_cast<quor::TypedProperty<bool>*>(findProperty(*gauge, name.c_str())))
                boxes.insert(name);
            for (int count = 0; count < 10; ++count) {
                const auto before = switchesOf(*gauge->item());
                edits.changeRow(*gauge, name);
                // A value counts as written if it is new or differs from before. If an edit turns
                // number 5 from 0 to 1, the row's name is added to writers[5]; ten edits per row
                // also catch values that are written for some choices only.
                for (const auto& [vid, value] : switchesOf(*gauge->item()))
                    if (const auto former = before.find(vid);
                        former == before.end() || former->second != value)
                        writers[vid].insert(name);
            }
        }
        // Numbers that no check box writes may be shared. Where a check box is among the writers
        // it has to be the only one, since otherwise another row would switch it unnoticed.
        for (const auto& [vid, names] : writers)
            if (vid != VID_INVERT && // has a bit for each direction
                std::ranges::any_of(names, [&](const auto& name) { return boxes.contains(name); }))
                EXPECT_THAT(names, testing::SizeIs(1)) << "write the same number, " << vid;
    }
}

TEST(EveryGaugeType, DrawsWhateverItsItemHolds) {
    for (const uint16_t code : drawnTypes()) {
        RandomEdits edits(code);
        const auto gauge = edits.addGauge(code, {20, 20, 120, 80});
        // scramble() changes just the values that an item already has, so these edits first bring
        // in values beyond the defaults.
        for (int count = 0; count < 60; ++count) edits.editSomeRow(*gauge);
        wxImage image(160, 120);
        GaugeRenderer renderer(FontManager::of(*edits.setup));
        renderer.attachBitmap(image);
        for (int round = 0; round < 40; ++round) {
            SCOPED_TRACE(testing::Message() << gaugeType(code).classId << ", round " << round);
            SetupUndoScope step(*edits.setup, "Damage");
            edits.scramble(*gauge->item());
            // Ends the step here rather than at the end of the round, so that the comparison below
            // sees nothing but what the drawing does.
            step.end();
            static constexpr double previews[] = {NAN, INFINITY, -INFINITY, 1e300, -1e18, 5};
            for (const FlatProperty& row : gauge->properties().list().rows())
                if (isPreviewRow(*row.property)) edits.offer(*row.property, previews[edits.upTo(5)]);
            renderer.setAntialiasedByDefault(round % 2);
            EXPECT_TRUE(changesNothing(*edits.setup, [&] { edits.model.drawPage(renderer); }));
            // A gauge that narrows the clipping area has to restore it on every way out, even if
            // it gives up on a bad value, or the gauges drawn after it would be cut off.
            EXPECT_EQ(renderer.clip(), wxRect(image.GetSize()));
            edits.problemsOf(*gauge);
            // One round in four, beginning with round 3, keeps its damage, so that later rounds
            // draw with damage on top of damage.
            if (round % 4 != 3) edits.history.undo();
        }
    }
}

TEST(UnknownGauges, AreOutlinedAndSurviveASave) {
    DrawnSetup drawn;
    const auto item = drawn.addGauge(GAUGE_BAR_TACHO, {10, 20, 30, 40})->item();
    {
        const SetupUndoScope step(*drawn.setup, "A type of the future");
        item->insertValueT<uint16_t>(VID_GAUGE, 999);
    }
    EXPECT_TRUE(changesNothing(*drawn.setup, [&] {
        drawn.model.reload();
        // The outline has to follow the position and size in the item, as there is no class that
        // knows the type 999.
        EXPECT_EQ(boundsOfColour(drawn.picture(), {255, 0, 0}), wxRect(10, 20, 30, 40));
    }));
    EXPECT_TRUE(reopensUnmodified(*drawn.setup));
}

/// Writes "gauge_gallery.png" and "gauge_gallery_smooth.png" to the pictures in the build folder.
TEST(EveryGaugeType, StandsInAGallery) {
    // Four looks for each type. A variant names the settings of many types at once, and each gauge
    // takes those for which it has a row.
    const std::vector<DrawnSetup::Settings> variants = {
        {{"endValue", "10"}, {"inputPreviewValue", "6.5"}},
        {{"endValue", "10"},
         {"inputPreviewValue", "6.5"},
         {"squareMode", "1"},
         {"cornerRadius", "8"},
         {"smoothEdges", "1"},
         {"cursorShape", "Target"},
         {"cursorPixelSize", "24"},
         {"formatString", "9.9"},
         {"Shape/shape", "Rounded Rectangle"},
         {"Limiter/circularLights", "1"},
         {"textDirection", "Down"},
         {"Graph/lineCount", "3"},
         {"Needle/baseWidth", "5"},
         {"Arc/thickness", "20"}},
        {{"endValue", "10"},         {"inputPreviewValue", "9"},      {"flipX", "1"},
         {"fillBarFromCenter", "1"}, {"barTachoRectangular", "1"},    {"upperLimitEnabled", "1"},
         {"upperLimitStart", "7"},   {"lowerLimitEnabled", "1"},      {"lowerLimitEnd", "2"},
         {"bitCount", "5"},          {"bit/styleCircles", "1"},       {"Warning/borderless", "1"},
         {"cursorShape", "Corners"}, {"cursorPixelSize", "24"},       {"specialFormat", "Serial Number"},
         {"Shape/shape", "Marker"},  {"angleDegrees", "60"},          {"textDirection", "Rotate CW"},
         {"labelFrequency", "2"},    {"TextMessage/newestOnTop", "1"}},
        {{"endValue", "10"},
         {"inputPreviewValue", "8.4"},
         {"flipY", "1"},
         {"smoothPosition", "1"},
         {"separatorsBetweenBars", "0"},
         {"bit/direction", "Pos 0 Bottom"},
         {"bitCount", "4"},
         {"cursorShape", "Times"},
         {"cursorPixelSize", "24"},
         {"cursorThickness", "4"},
         {"Warning/direct", "1"},
         {"gradientFillEnable", "1"},
         {"textDirection", "Flip X"},
         {"Limiter/hideAboveValue", "8"}}};
    ColourGradient rainbow;
    rainbow.setStyle(ColourGradient::Style::Colour5);
    rainbow.useGaugeRange = true;

    const wxSize cell(180, 110);
    const std::vector<uint16_t> codes = drawnTypes();
    // The pictures go next to the folder of the program: for build/bin/tests, that is
    // build/pictures. The path /proc/self/exe exists on Linux and doesn't depend on the working
    // directory.
    const auto folder = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() / "pictures";
    std::filesystem::create_directories(folder);
    DrawnSetup drawn;
    for (const bool isSmooth : {false, true}) {
        // A line of the gallery shows two types with four cells each, so it is 8 * 180 = 1440
        // pixels wide. The number of lines is rounded up: 25 types need 13.
        wxImage gallery(2 * 4 * cell.x, (int(codes.size()) + 1) / 2 * cell.y);
        for (int index = 0; index < 4 * int(codes.size()); ++index) {
            const auto gauge = drawn.addGauge(codes[index / 4], {200, 200, 150, 90});
            for (const auto& [key, text] : variants[index % 4])
                if (auto* const row = findProperty(*gauge, ("gauge/" + key).c_str()))
                    row->setStringValue(text);
            if (index % 4 == 3 && findProperty(*gauge, "gauge/fillGradient"))
                drawn.assign(*gauge, "fillGradient", rainbow);
            // The cell begins a little to the left of the gauge and above it, so that parts drawn
            // just outside its origin can be seen.
            const wxImage shown =
                drawn.picture(isSmooth).GetSubImage({gauge->drawOrigin() - wxPoint(8, 4), cell});
            // A new wxImage is black like the empty page, so a cell equal to it means that the
            // gauge has drawn nothing.
            EXPECT_FALSE(hasSamePixels(shown, wxImage(cell))) << gauge->type().classId << ' ' << index % 4;
            gallery.Paste(shown, index % 8 * cell.x, index / 8 * cell.y);
            drawn.model.clear();
        }
        quor::writeFileBytes(
            (folder / (isSmooth ? "gauge_gallery_smooth.png" : "gauge_gallery.png")).string(),
            encodePng(gallery));
    }
}

TEST(GaugesFromAnotherDisplay, AreDrawnAsThisOneShowsThem) {
    struct Case {
        uint16_t type;
        uint16_t vid = 0; // 0 for a gradient
        double value = 1;
        ColourGradient::FillType gradient = {};
    };
    using enum ColourGradient::FillType;
    // Each case is a single setting that one display shows and the other ignores. Where vid is 0,
    // a gradient for the named part of the gauge is added instead.
    const Case cases[] = {{GAUGE_SHAPE, VID_ANGLE_DEGREES, 30},
                          {GAUGE_SHAPE, VID_TRANSPARENT},
                          {.type = GAUGE_SHAPE, .gradient = Background},
                          {GAUGE_HT_BAR, VID_INVERT},
                          {GAUGE_VS_BAR, VID_TRANSPARENT},
                          {GAUGE_HS_BAR, VID_SMOOTH},
                          {GAUGE_BAR_TACHO, VID_INTERPOLATE},
                          {.type = GAUGE_VT_BAR, .gradient = Fill},
                          {.type = GAUGE_BAR_TACHO, .gradient = Background},
                          {GAUGE_ROUND_TACHO, VID_SMOOTH},
                          {GAUGE_ROUND_TACHO, VID_TRANSPARENT},
                          {.type = GAUGE_ROUND_TACHO, .gradient = Fill},
                          {.type = GAUGE_ROUND_TACHO, .gradient = Background},
                          {.type = GAUGE_RTACHO_BMP, .gradient = Fill}};
    for (const uint16_t display : {DISPLAY_JW6, DISPLAY_MVK4}) {
        for (const auto& [type, vid, value, gradient] : cases) {
            DrawnSetup s(display);
            const auto gauge = s.addGauge<Gauge>(type, {20, 20, 150, 150});
            // The value lies between two whole numbers, which lets smoothing show: with ticks at
            // whole numbers, a needle points to 3 without it and to 3.3 with it.
            if (type != GAUGE_SHAPE) DrawnSetup::assign(*gauge, "inputPreviewValue", 3.3);
            const wxImage before = s.picture();
            {
                // Writes straight into the item, as the rows of a gauge may not offer a setting
                // that its display doesn't know. The scope has to end before the next picture, so
                // that the change is complete.
                const SetupUndoScope step(*s.setup, "Paste");
                if (vid == VID_ANGLE_DEGREES) {
                    gauge->item()->insertValueT<double>(vid, value);
                } else if (vid != 0) {
                    gauge->item()->insertValueT<uint8_t>(vid, uint8_t(value));
                } else {
                    ColourGradient rainbow{.fillType = gradient};
                    rainbow.setStyle(ColourGradient::Style::Colour7);
                    rainbow.writeToItem(gauge->item()->appendItem(TID_COLOUR_GRADIENT).get());
                }
            }
            // One comparison covers both directions: on DISPLAY_MVK4 the setting must change no
            // pixel, and on DISPLAY_JW6 it must change some. The second half also proves that the
            // case would be visible at all.
            EXPECT_EQ(hasSamePixels(s.picture(), before), display == DISPLAY_MVK4)
                << display << ' ' << type << ' ' << vid << ' ' << int(gradient);
        }
    }
}
