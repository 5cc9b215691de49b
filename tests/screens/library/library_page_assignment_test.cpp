/*
 * Checks that a page can be brought into another setup with the same look, by assigning it from a
 * library, by opening a saved package or by pasting its gauges. A source setup is furnished with
 * channels, filters, selectors, graphics and fonts; after the transfer the tests compare pixels,
 * count items and follow references in the target. Many transfers run inside a check that they
 * form one undo step. The last tests cover the package itself, which should hold what the page
 * needs and leave out the rest.
 */
#include "screens/library/library_page_assignment.h"

#include <gtest/gtest.h>
#include <wx/dataobj.h>

#include "gauges/gauge_copy_data.h"
#include "gauges/gauge_group.h"
#include "graphics/fonts/font_usage_check.h"
#include "graphics/fonts/font_uses.h"
#include "screens/library/dressed_page.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/store/item_uuid.h"
#include "support/edit_checks.h"
#include "support/ui_thread.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

/// Draws a page, without the line that has the page's number.
wxImage pictureOf(const ScreenPage& page) {
    const wxImage whole = ScreenImage(page.getSetup().part<ScreenGraphics>()).render(page);
    // Cuts off the lowest 15 pixel rows. Without this, equal pages in different places would
    // differ by their number.
    return whole.GetSubImage({0, 0, whole.GetWidth(), whole.GetHeight() - 15});
}

struct FurnishedSetup : LibrarySetup {
    FurnishedSetup() : LibrarySetup(DISPLAY_JW6) {}

    quor::GuardedPtr<Graphic> addGraphic(const char* name, quor::ColourRgba colour) {
        return setup->part<GraphicModel>()
            .addTemporary(Graphic::temporaryFromBitmap(name, plainImage({30, 30}, colour)))
            ->graphicAt(0);
    }
    // Opens its own undo step, so call it outside `edit`, as `furnish` does.
    Item addGauge(uint16_t id, uint16_t type, const wxRect& rect) {
        const SetupUndoScope step(*setup, "Add gauge");
        return page(id).gaugeModel().createGauge(type, rect)->item();
    }
    /// Adds a needle to page 2, with a graphic and two filters for "Oil", and an image that a selector
    /// chooses.
    void furnish() {
        // Creation order matters to the tests: after the page's number at index 0, the needle is
        // gauge 1 and the image is gauge 2.
        const Item oil = add(ChannelKind::Scalar, "Oil").item();
        const Item needle = addGauge(2, GAUGE_RTACHO_BMP, {100, 100, 150, 150});
        const auto pointer = addGraphic("pointer.png", {255, 0, 0});
        const auto lamp = addGraphic("lamp.png", {0, 255, 0});
        const Item selector = add(ChannelKind::BitmapSelector, "Lamp").item();
        graphicSourceForChannel(selector)->asInput()->setCount(1);
        graphicSourceForChannel(selector)->asInput()->setGraphic(0, lamp);
        const Item image = addGauge(2, GAUGE_BITMAP, {10, 10, 30, 30});
        edit([&] {
            page(2).setName("Race");
            pointer->referFrom(*needle, RID_GRAPHIC);
            graphicSourceForChannel(selector)->assignTo(*image);
            // Both the needle's channel and the selector's input read "Oil" through two filters of
            // their own, so a copy has to follow a chain from a gauge and one from a selector.
            for (InputModifierChain chain :
                 {InputModifierChain(needle, RID_CHANNEL), {selector, RID_INPUT}}) {
                chain.setSource(oil);
                chain.addFilter();
                chain.addFilter();
            }
        });
    }
    Item gauge(uint16_t id, uint32_t index) const { return page(id).item()->itemAt(TID_GAUGE, index); }
    int graphicCount() const { return setup->part<GraphicModel>().rowCount(); }
    uint32_t count(uint16_t tid) const { return info->itemCount(tid); }
};

// The inherited setup is usually the target and `other` the source. They are separate setups, so
// nothing can be shared between them by accident.
class PageAssignment : public UiThread, protected FurnishedSetup {
  protected:
    FurnishedSetup other;
};

TEST_F(PageAssignment, ShowsTheNumberOfItsNewPlaceWhileNothingElseStandsThere) {
    // Page 3 has a bar besides its number, so the number's text is copied as it is and stays "3."
    // on page 4. Page 1 has only its number, which becomes "6." on page 6.
    addBar(3);
    LibraryPageAssignment(page(3), page(4)).assign();
    LibraryPageAssignment(page(1), page(6)).assign();
    EXPECT_EQ(gauge(4, 0)->getString(VID_VARSTR), "3.");
    EXPECT_EQ(gauge(6, 0)->getString(VID_VARSTR), "6.");
}

TEST_F(PageAssignment, BringsAllThatThePageNeedsInOneStep) {
    other.furnish();
    // The target needs a channel with this name for the copied chains to have a source. The bar on
    // page 3 must disappear with the assignment and return with undo.
    add(ChannelKind::Scalar, "Oil");
    addBar(3);
    const wxImage before = pictureOf(page(3));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        LibraryPageAssignment(other.page(2), page(3)).assign();
        // Compared while the step is still open, to see that the page is already complete before
        // the undo step is closed.
        EXPECT_TRUE(hasSamePixels(pictureOf(page(3)), pictureOf(other.page(2))));
    }));
    EXPECT_EQ(lastStep(), "Assign page from library");
    EXPECT_EQ(page(3).displayName(), "3: Race");
    EXPECT_TRUE(hasSamePixels(pictureOf(page(3)), pictureOf(other.page(2))));
    // Green occurs only in lamp.png, which the image reaches through the selector. The pixel
    // comparison alone would also pass if both pages failed to draw it.
    EXPECT_FALSE(boundsOfColour(pictureOf(page(3)), {0, 255, 0}).IsEmpty()) << "the selector's graphic";
    // These are pointer.png and lamp.png; the target had no graphics of its own.
    EXPECT_EQ(graphicCount(), 2);
    for (const InputModifierChain& chain :
         {InputModifierChain(gauge(3, 1), RID_CHANNEL), {setup->findChannelItem("Lamp"), RID_INPUT}}) {
        EXPECT_EQ(chain.filters().size(), 2U);
        EXPECT_EQ(chain.source(), setup->findChannelItem("Oil"));
    }

    history.undo();
    EXPECT_TRUE(hasSamePixels(pictureOf(page(3)), before));
}

TEST_F(PageAssignment, UsesWhatTheTargetHasByNameButNeverItsFilters) {
    other.furnish();
    furnish();
    // Taken before the assignment, to prove afterwards that the target's own chain was neither
    // reused nor altered.
    const auto ownStages = InputModifierChain(gauge(2, 1), RID_CHANNEL).stages();
    const uint32_t channelCount = count(TID_OUTPUT), selectionCount = count(TID_BITMAP_SEL);

    LibraryPageAssignment(other.page(2), page(3)).assign();
    EXPECT_EQ(graphicCount(), 2);
    EXPECT_EQ(count(TID_BITMAP_SEL), selectionCount);
    // The two additional channels are the needle's filters. The selector "Lamp" is found by name,
    // so neither it nor its filters are copied.
    EXPECT_EQ(count(TID_OUTPUT), channelCount + 2);
    const auto stages = InputModifierChain(gauge(3, 1), RID_CHANNEL).stages();
    ASSERT_EQ(stages.size(), 2U);
    // The result is the end iterator only if the two chains have no stage in common.
    EXPECT_EQ(std::ranges::find_first_of(stages, ownStages), stages.end());
    EXPECT_EQ(InputModifierChain(gauge(2, 1), RID_CHANNEL).stages(), ownStages);
}

TEST_F(PageAssignment, BringsNoSelectorToADisplayWithoutThem) {
    other.furnish();
    const LibrarySetup simple(DISPLAY_WZN_700);
    LibraryPageAssignment(other.page(2), simple.page(1)).assign();
    // The gauges still arrive in full; only the selector, which this display lacks, is left
    // behind.
    EXPECT_EQ(simple.page(1).item()->itemCount(TID_GAUGE), other.page(2).item()->itemCount(TID_GAUGE));
    EXPECT_EQ(simple.info->itemCount(TID_BITMAP_SEL), 0U);
    EXPECT_FALSE(simple.setup->findChannelItem("Lamp"));
}

TEST_F(PageAssignment, InputsFindTheChannelThatIsMadeLater) {
    other.furnish();
    LibraryPageAssignment(other.page(2), page(3)).assign();
    // "Oil" is created after the assignment, so the copied inputs must have kept the name of their
    // missing source. Both the needle and the selector find it, behind their two filters.
    const Item oil = add(ChannelKind::Scalar, "Oil").item();
    for (const InputModifierChain& chain :
         {InputModifierChain(gauge(3, 1), RID_CHANNEL), {setup->findChannelItem("Lamp"), RID_INPUT}}) {
        EXPECT_EQ(chain.filters().size(), 2U);
        EXPECT_EQ(chain.source(), oil);
    }
}

/// Checks that no font is missing. Gauges refer to fonts only by name, and the export refuses a page with a
/// missing one.
void expectNoMissingFont(const ::Setup& checked) {
    // Works on a clone, so the check cannot alter the setup under test.
    EXPECT_NO_THROW(FontUsageCheck(checked.clone()->getInfoItem()->storeItem()).run());
}

TEST_F(PageAssignment, GaugesOfEveryTypeLookTheSameAfterEachWay) {
    DressedPage source;
    ScreenPage& original = source.page(2);
    // Guards against a comparison of nearly empty pages, which would prove little.
    ASSERT_GT(original.gaugeModel().allGauges().size(), 15U);
    // The dressed gauges refer to "Oil" by channel, so the target gets one of that name.
    add(ChannelKind::Scalar, "Oil");
    const wxImage expected = DressedPage::pictureOf(original);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { LibraryPageAssignment(original, page(3)).assign(); }));
    EXPECT_TRUE(hasSamePixels(DressedPage::pictureOf(page(3)), expected)) << "from another setup";
    expectNoMissingFont(*setup);
    // Takes back the assignment, so the next way starts without the font, graphics and colour map
    // that this one brought.
    history.undo();

    const std::shared_ptr<::Setup> package = ::Setup::openShared(source.savePackage("all.qvnscreen", 2));
    EXPECT_EQ(embeddedFontItems(*package).size(), 1U);
    // The saved page keeps its number 2 in the package, so it must be fetched by that number.
    EXPECT_EQ(package->part<Screen>().pageIds(), std::vector<uint16_t>{2});
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { LibraryPageAssignment(*package->part<Screen>().page(2), page(4)).assign(); }));
    EXPECT_TRUE(hasSamePixels(DressedPage::pictureOf(page(4)), expected)) << "from a package";
    expectNoMissingFont(*setup);
    history.undo();

    // Passes the gauges through a data object, as a copy between windows does, so that nothing can
    // rely on pointers into the source.
    GaugeCopyData copied(original.gaugeModel().root().children()), pasted;
    ASSERT_TRUE(pasted.loadFromDataObject(*copied.makeDataObject()));
    // Pasting adds to what the page has, so its own gauges go first. This happens outside the
    // measured step.
    edit([&] { page(5).item()->deleteItems(TID_GAUGE); });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { pasted.paste(page(5).gaugeModel().root()); }));
    EXPECT_TRUE(hasSamePixels(DressedPage::pictureOf(page(5)), expected)) << "gauge by gauge";
    expectNoMissingFont(*setup);
}

TEST_F(PageAssignment, APageOfALargerDisplayFits) {
    other.addGauge(2, GAUGE_SHAPE, {700, 400, 100, 80});
    const auto logo = other.addGraphic("logo.png", {255, 0, 0});
    const Item image = other.addGauge(2, GAUGE_BITMAP, {601, 240, 30, 30});
    other.edit([&] { logo->referFrom(*image, RID_GRAPHIC); });
    const LibrarySetup small(DISPLAY_MVK4);
    // Positions scale by 480/800 = 0.6 across and 272/480 = 0.567 down. The shape at (700, 400),
    // 100 by 80, thus lands at (420, 227) with 60 by 45. The image keeps its proportions with the
    // smaller factor: 30 becomes 17 both ways, while its corner (601, 240) moves to (361, 136).
    const auto expectScaled = [&](uint16_t id, const char* way) {
        const auto& gauges = small.page(id).gaugeModel().root().children();
        ASSERT_EQ(gauges.size(), 3U) << way << ", with the page's number";
        EXPECT_EQ(gauges[1]->boundingRect(), wxRect(420, 227, 60, 45)) << way;
        EXPECT_EQ(gauges[2]->boundingRect(), wxRect(361, 136, 17, 17)) << way << ", as large as its picture";
    };
    EXPECT_TRUE(
        isOneUndoStep(*small.setup, [&] { LibraryPageAssignment(other.page(2), small.page(3)).assign(); }));
    expectScaled(3, "assigned");

    GaugeCopyData copied(other.page(2).gaugeModel().root().children()), pasted;
    ASSERT_TRUE(pasted.loadFromDataObject(*copied.makeDataObject()));
    {
        // Empties the page, so that the indexes checked by `expectScaled` fit the pasted gauges as
        // well.
        const SetupUndoScope step(*small.setup, "Clear");
        small.page(4).item()->deleteItems(TID_GAUGE);
    }
    pasted.paste(small.page(4).gaugeModel().root());
    expectScaled(4, "pasted");
    // Assigning and pasting scale the logo to the same size, so the second transfer finds the
    // first one's graphic and adds none.
    EXPECT_EQ(small.setup->part<GraphicModel>().rowCount(), 1) << "the picture is the same";
}

TEST_F(PageAssignment, APageOfASmallerDisplayFillsTheLargerOne) {
    const LibrarySetup large(DISPLAY_HKVX4); // 1280x720, while `other` has 800x480
    // Touches the right and bottom edges of the smaller display. With factors 1280/800 = 1.6 and
    // 720/480 = 1.5, (600, 240) becomes (960, 360) and 200 by 240 becomes 320 by 360, which again
    // ends at both edges.
    other.addGauge(2, GAUGE_SHAPE, {600, 240, 200, 240});
    // Returns a fresh copy of the list on each call, so it reflects the page after the transfer.
    // The shape is last because it was added after the page's number.
    const auto gauges = [&](uint16_t id) { return large.page(id).gaugeModel().root().children(); };
    EXPECT_TRUE(
        isOneUndoStep(*large.setup, [&] { LibraryPageAssignment(other.page(2), large.page(3)).assign(); }));
    EXPECT_EQ(gauges(3).back()->boundingRect(), wxRect(960, 360, 320, 360));

    GaugeCopyData copied(other.page(2).gaugeModel().root().children()), pasted;
    ASSERT_TRUE(pasted.loadFromDataObject(*copied.makeDataObject()));
    pasted.paste(large.page(4).gaugeModel().root());
    EXPECT_EQ(gauges(4).back()->boundingRect(), wxRect(960, 360, 320, 360));
}

TEST_F(PageAssignment, AFontIsTakenByItsFileAndNotByItsName) {
    DressedPage source;
    const auto embed = [this](const std::string& family, const quor::String& name) {
        edit([&] {
            SetupItemAdaptor font = embedFont(*setup, fileOfFamily(family));
            font.changeString(VID_FONT, name);
        });
    };
    // The names are set against the contents: a different font file carries the source's name,
    // while the file that the source uses is called "Own". A match by name would pick the wrong
    // one.
    embed("DejaVu Sans Mono", source.font.name);
    embed("DejaVu Serif", "Own");
    LibraryPageAssignment(source.page(2), page(3)).assign();
    // Still two, so the matching file was reused and not embedded a second time.
    EXPECT_EQ(embeddedFontItems(*setup).size(), 2U);
    EXPECT_EQ(page(3).defaults().font.name, "Own");
}

TEST_F(PageAssignment, GetsBitmapFontsWhereTheDisplayHasNoVectorFonts) {
    DressedPage source;
    LibrarySetup plain(DISPLAY_JW24);
    LibraryPageAssignment(source.page(2), plain.page(3)).assign();
    // The family name remains although the font is no longer embedded, so the gauges use a bitmap
    // font of that name.
    EXPECT_EQ(plain.page(3).defaults().font.name, "DejaVu Serif");
    EXPECT_TRUE(std::ranges::none_of(fontsInUse(*plain.setup), &GaugeFont::embedded));
    EXPECT_TRUE(embeddedFontItems(*plain.setup).empty());
}

TEST_F(PageAssignment, LooksTheSameBesideOtherThingsWithTheNamesOfItsOwn) {
    DressedPage source;
    const wxImage expected = DressedPage::pictureOf(source.page(2));
    add(ChannelKind::Scalar, "Oil");
    // This logo, the lamp and the colour map below have the source's names but other contents, and
    // the font's name belongs to another file. Taking any of them by name would change the
    // picture.
    const auto logo = addGraphic("logo.png", {0, 0, 255});
    addGraphic("lamp.png", {255, 0, 0});
    edit([&] {
        ColourGradient heat;
        heat.addStop({{1, 2, 3}, 0});
        heat.writePresetItem(addItem(TID_COLOUR_GRADIENT, "Heat").get());
        SetupItemAdaptor font = embedFont(*setup, fileOfFamily("DejaVu Sans Mono"));
        font.changeString(VID_FONT, source.font.name);
        // Pages 4 and 6 receive pasted gauges, which do not replace those already there. Pages 3
        // and 5 are assigned, so they need no clearing.
        for (const uint16_t id : {4, 6}) page(id).item()->deleteItems(TID_GAUGE);
    });
    const uint32_t maps = count(TID_COLOUR_GRADIENT);
    const wxImage ownLogo = logo->image().Copy();

    GaugeCopyData copied(source.page(2).gaugeModel().root().children());
    for (const uint16_t id : {3, 5}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { LibraryPageAssignment(source.page(2), page(id)).assign(); }));
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { copied.paste(page(id + 1).gaugeModel().root()); }));
        for (const int shown : {int(id), id + 1})
            EXPECT_TRUE(hasSamePixels(DressedPage::pictureOf(page(uint16_t(shown))), expected)) << shown;
        // Two own graphics and two from the source. The second round with pages 5 and 6 must find
        // those of the first, so the counts stay the same; likewise there is just one more colour
        // map.
        EXPECT_EQ(graphicCount(), 4) << "each picture comes once";
        EXPECT_EQ(count(TID_COLOUR_GRADIENT), maps + 1);
    }
    // The target's own logo must not be overwritten by its namesake, which is stored under a
    // numbered name instead.
    EXPECT_TRUE(hasSamePixels(logo->image(), ownLogo));
    EXPECT_TRUE(setup->part<GraphicModel>().findGraphic("logo (2).png"));
}

TEST_F(PageAssignment, ADialAndItsNeedleAreScaledTogetherWhereTheDialsFileIsKnown) {
    const quor::String path = at("speedo.png");
    quor::writeFileBytes(path, encodePng(plainImage({100, 100}, {0, 0, 200})));
    const LibrarySetup small(DISPLAY_MVK4); // 480x272, while `other` has 800x480
    // Both setups know the same file, but the target already uses it at full size. The scaled dial
    // therefore needs a graphic of its own.
    const auto own = small.setup->part<GraphicModel>().findOrCreateGraphic(path);
    const auto dial = other.setup->part<GraphicModel>().findOrCreateGraphic(path);
    const Item image = other.addGauge(2, GAUGE_BITMAP, {100, 100, 100, 100});
    other.edit([&] { dial->referFrom(*image, RID_GRAPHIC); });

    for (const uint16_t id : {3, 4}) LibraryPageAssignment(other.page(2), small.page(id)).assign();
    // One at full size and one scaled; the second assignment reuses the scaled one.
    EXPECT_EQ(small.setup->part<GraphicModel>().rowCount(), 2);
    EXPECT_EQ(own->size(), wxSize(100, 100));
    const auto scaled = small.setup->part<GraphicModel>().findGraphic("speedo (2).png");
    ASSERT_TRUE(scaled);
    EXPECT_EQ(small.page(4).gaugeModel().root().children().back()->boundingRect().GetSize(), scaled->size());
    // The factor is 272/480, so 100 becomes 56.7, rounded to 57. The gauge must have the same size
    // as its graphic, or the dial and a needle on it would drift apart.
    EXPECT_EQ(scaled->size(), wxSize(57, 57));

    // The file now has another shape. Reloading applies the remembered factor to the new size: 200
    // by 100 gives 113 by 57, not the earlier 57 by 57.
    quor::writeFileBytes(path, encodePng(plainImage({200, 100}, {0, 200, 0})));
    scaled->reloadFromSource();
    EXPECT_EQ(scaled->size(), wxSize(113, 57)) << "read from its file again, and scaled like its page";
}

TEST_F(PageAssignment, TakesSelectorsByTheirNames) {
    other.furnish();
    // The target's selector has the same name but no graphic, so a copy that brought its contents
    // along would be noticed.
    const Item lamp = add(ChannelKind::BitmapSelector, "Lamp").item();
    GaugeCopyData copied(other.page(2).gaugeModel().root().children());
    for (const auto& bring :
         std::vector<std::function<void()>>{[&] { LibraryPageAssignment(other.page(2), page(3)).assign(); },
                                            [&] { copied.paste(page(4).gaugeModel().root()); }}) {
        EXPECT_TRUE(isOneUndoStep(*setup, bring));
        // The one graphic is pointer.png for the needle. The count holds after pasting too,
        // because that finds the same picture.
        EXPECT_EQ(graphicCount(), 1) << "lamp.png belongs to the other selector";
        EXPECT_EQ(setup->findChannelItem("Lamp"), lamp);
        EXPECT_FALSE(setup->findChannelItem("Lamp.1"));
    }
    EXPECT_EQ(gauge(3, 2)->getReference(RID_INPUT), lamp);
}

TEST_F(PageAssignment, KeepsThePagesIdentityAndRenewsThatOfTheCopies) {
    // The group's item comes before its members, so on page 1 it is gauge 1, after the number, and
    // the first bar is gauge 2.
    const auto group = page(1).gaugeModel().group({addBar(1), addBar(1, 80)});
    const std::string uuid = newUuidText();
    edit([&] {
        page(1).item()->setUtf8(VID_UUID_STR, newUuidText());
        page(4).item()->setUtf8(VID_UUID_STR, uuid);
        page(4).setName("Old");
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { LibraryPageAssignment(page(1), page(4)).assign(); }));
    EXPECT_EQ(page(4).item()->getString(VID_UUID_STR), uuid);
    // The source page has no name of its own, so "Old" goes and the default name with the target's
    // number appears.
    EXPECT_EQ(page(4).displayName(), "Screen 4");
    const Item copiedGroup = gauge(4, 1);
    // A copied group needs a new identity, and its members must refer to the copy. The members of
    // the source keep their own group.
    EXPECT_NE(copiedGroup->getString(VID_UUID_STR), gauge(1, 1)->getString(VID_UUID_STR));
    EXPECT_EQ(getXref(*gauge(4, 2), RID_PARENT_GROUP), copiedGroup);
    EXPECT_EQ(getXref(*gauge(1, 2), RID_PARENT_GROUP), gauge(1, 1));
    // Assigning a page to itself must not clear it before reading it.
    EXPECT_TRUE(changesNothing(*setup, [&] { LibraryPageAssignment(page(1), page(1)).assign(); }));
}

TEST_F(PageAssignment, AFailureHalfWayLeavesThePage) {
    other.furnish();
    addBar(3);
    // Leaves no room for the graphics, which are copied after the page.
    edit([&] {
        try {
            // Appends items until the store refuses more. The exception ends the loop and is
            // expected, so it is swallowed and the step still closes normally.
            for (int added = 0; added < 0x20000; ++added) setup->getRoot()->appendItem(TID_BITMAP);
        } catch (const quor::Exception&) {
        }
    });
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // The exception must reach the caller, but only after the partly replaced page has been
        // restored.
        EXPECT_THROW(LibraryPageAssignment(other.page(2), page(3)).assign(), quor::Exception);
    }));
    // The page's number and the bar added above.
    EXPECT_EQ(page(3).gaugeModel().allGauges().size(), 2U);
}

TEST_F(PageAssignment, APageThatIsAlwaysShownStaysEnabled) {
    LibrarySetup fixed(DISPLAY_KLX_JW7);
    // The source page is now disabled. Page 3 of the target takes this over, while page 1 of that
    // display stays enabled.
    page(1).toggleEnabled();
    for (const uint16_t id : {1, 3}) LibraryPageAssignment(page(1), fixed.page(id)).assign();
    EXPECT_TRUE(fixed.page(1).isEnabled());
    EXPECT_FALSE(fixed.page(3).isEnabled());
}

using ScreenReduction = PageAssignment;

TEST_F(ScreenReduction, KeepsWhatThePageNeedsHoweverDeep) {
    furnish();
    const Item deep = add(ChannelKind::Scalar, "Deep").item(), loop = add(ChannelKind::Scalar, "Loop").item();
    const Item elsewhere = add(ChannelKind::Scalar, "Elsewhere").item();
    const Item strayBar = addBar(1)->item();
    const Item logger = page(0).item()->findLocalUtf8(TID_GAUGE, VID_NAME, "LOGGER");
    addGraphic("unused.png", {1, 2, 3});
    setup->getSetupCheck().setLive(false);
    edit([&] {
        // Oil reads Deep, Deep reads Loop and Loop reads Deep again. A search that follows inputs
        // has to reach the end of this chain and must also stop at the circle.
        setup->findChannelItem("Oil")->setReference(RID_INPUT, deep);
        deep->setReference(RID_INPUT, loop);
        loop->setReference(RID_INPUT, deep);
        // The stray bar stands on page 1, so its channel and that channel's sensor are reachable
        // only from a page that the package drops.
        strayBar->setReference(RID_CHANNEL, elsewhere);
        elsewhere->getReference(RID_SENSOR)->setName("Stray");
        info->appendItem(TID_FONT_TABLE);
        logger->insertData(std::string_view("samples"));
    });
    const Item strayInput = addItem(TID_SOURCE, "Unread"), input = addItem(TID_SOURCE, "Read");
    edit([&] {
        for (const Item& each : {input, strayInput}) each->insertValueT<uint16_t>(VID_CAN_OUTPUT, 0x100);
        // Uses the second input slot of a channel deep in the chain, so that following only the
        // first slot would lose "Read". Its twin "Unread" has the same value but no reference to
        // it.
        loop->setReference(RID_INPUT + 1, input);
    });
    const uint16_t sensorTid = elsewhere->getReference(RID_SENSOR)->getTid();

    std::shared_ptr<::Setup> package;
    // The package is built apart from the setup, which must remain as it was.
    EXPECT_TRUE(changesNothing(*setup, [&] { package = makeScreenPackage(*setup, 2); }));
    EXPECT_TRUE(package->getFilePath().empty());
    const Screen& kept = package->part<Screen>();
    EXPECT_EQ(kept.pageIds(), std::vector<uint16_t>{2});
    ASSERT_TRUE(kept.page(PAGE_ALL_SCREENS));
    // "EVENT MGR" is kept as well, though nothing above links it to page 2.
    for (const char* const name : {"Oil", "Deep", "Loop", "Lamp", "EVENT MGR"})
        EXPECT_TRUE(package->findChannelItem(name)) << name;
    EXPECT_FALSE(package->findChannelItem("Elsewhere"));
    const Item contents = package->getInfoItem();
    EXPECT_FALSE(contents->findLocalUtf8(sensorTid, VID_NAME, "Stray"));
    EXPECT_TRUE(contents->findLocalUtf8(TID_SOURCE, VID_NAME, "Read"));
    EXPECT_FALSE(contents->findLocalUtf8(TID_SOURCE, VID_NAME, "Unread"));
    EXPECT_EQ(contents->itemCount(TID_FONT_TABLE), 0U);
    // pointer.png and lamp.png remain, the latter needed only through the selector; unused.png is
    // gone.
    EXPECT_EQ(package->getRoot()->itemCount(TID_BITMAP), 2U);
    const Item keptLogger = kept.page(PAGE_ALL_SCREENS)->item()->findLocalUtf8(TID_GAUGE, VID_NAME, "LOGGER");
    // The logger itself stays on the page for all screens, but the recorded samples and their size
    // are removed.
    EXPECT_TRUE(keptLogger && !keptLogger->hasValue(VID_DATA) && !keptLogger->hasValue(VID_DATA_SIZE));
    EXPECT_TRUE(hasSamePixels(pictureOf(*kept.page(2)), pictureOf(page(2))));
}

TEST_F(ScreenReduction, APackageCarriesThePageIntoAnotherSetup) {
    furnish();
    EXPECT_TRUE(changesNothing(*setup, [&] { savePackage("race.qvnscreen", 2); }));
    // Read back from the file, so this also covers what saving and opening do to the package.
    const auto package = ::Setup::openShared(at("race.qvnscreen"));
    EXPECT_EQ(package->getSetupKind(), ::Setup::Kind::ScreenPackage);
    EXPECT_FALSE(package->isModified());
    ASSERT_EQ(package->part<Screen>().pageIds(), std::vector<uint16_t>{2});

    // Gives the needle's copied chain a source in the other setup, as the drawing is compared
    // next.
    other.add(ChannelKind::Scalar, "Oil");
    LibraryPageAssignment(*package->part<Screen>().page(2), other.page(1)).assign();
    EXPECT_TRUE(hasSamePixels(pictureOf(other.page(1)), pictureOf(page(2))));
    EXPECT_EQ(InputModifierChain(other.gauge(1, 1), RID_CHANNEL).filters().size(), 2U);

    // A second information item makes the root ambiguous, and building a package from such a setup
    // is refused with an exception.
    edit([&] { setup->getRoot()->appendItem(info->getTid()); });
    EXPECT_THROW(makeScreenPackage(*setup, 2), quor::InternalException);
}

} // namespace
