/*
 * Tests graphics through their life in a setup: import, reading of older formats, rescaling,
 * replacement, undo and listing. Pictures have one colour, so rewriting a file and reading a pixel
 * shows which version a graphic holds. Edits run inside isOneUndoStep() or changesNothing() where
 * the number of undo steps matters, and gauges show whether the users of a graphic follow it. The
 * order of edits counts, since history.undo() takes back the latest step first.
 */
#include <random>

#include "framework/base/hex.h"
#include "framework/services/digests.h"
#include "graphics/bitmaps/graphic_list_model.h"
#include "graphics/bitmaps/graphic_setup.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "support/window_test.h"

using quor::ColourRgba;
using quor::GuardedPtr;
using quor::RCPtr;

namespace {

class Graphics : public testing::Test, protected GraphicSetup {
  protected:
    /// Adds a graphic in the format of older versions.
    GuardedPtr<Graphic> addOld(const quor::String& name, wxSize size, const std::string& data) {
        const SetupUndoScope scope(*setup, "Add");
        const RCPtr<SetupItem> item = setup->getRoot()->appendItem(TID_BITMAP);
        item->setString(VID_FILE_NAME, name);
        item->insertValueT<uint16_t>(VID_SIZEX, size.x);
        item->insertValueT<uint16_t>(VID_SIZEY, size.y);
        if (!data.empty()) item->insertData(data);
        return graphicOfItem(item);
    }
    // Joins the name and the red of the top left pixel, such as "new.png 2", so a test sees both
    // which graphic a gauge has and which version of its file.
    static std::string shownBy(const RCPtr<SetupItem>& gauge) {
        const GuardedPtr<Graphic> graphic = graphicSourceForGauge(gauge)->graphicAt(0);
        return graphic ? graphic->name().toUtf8() + " " + std::to_string(graphic->image().GetRed(0, 0))
                       : "none";
    }
};

TEST_F(Graphics, AreImportedOnceAsPngFiles) {
    const quor::String path = writePicture("logo.png", {100, 50}, {1, 2, 3, 128});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { graphics.addGraphicFromFile(path); }));
    const GuardedPtr<Graphic> logo = graphics.findGraphic(path);
    ASSERT_TRUE(logo);
    const Velmora5::StoredBytes bytes = logo->item()->itemAt(TID_GRAPHIC_STREAM, 0)->getBytes(VID_DATA);
    const std::string_view png(bytes.data(), bytes.size());
    EXPECT_TRUE(isPngSignature(png));
    // The key is made of the SHA-1 of the stored PNG and the requested size, so it changes with
    // the content but not with the name.
    EXPECT_EQ(logo->cacheKey({64, 48}), quor::toHex(quor::Sha1::of(png)) + "-64x48");
    EXPECT_EQ(logo->storedSize(), png.size());
    // 100 x 50 pixels at 2 bytes; the display picture has lost its alpha, while image() keeps it.
    EXPECT_EQ(logo->uncompressedSize(), 10000u);
    EXPECT_EQ(pixelOf(logo->image(), 99, 49), (ColourRgba{1, 2, 3, 128}));
    EXPECT_FALSE(logo->displayImage().HasAlpha());

    // From here the file differs from the stored picture, yet findOrCreateGraphic() must return
    // the graphic already there without reading the change in.
    writePicture("logo.png", {8, 8});
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(graphics.findOrCreateGraphic(path), logo);
        EXPECT_THROW(graphics.addGraphicFromFile(pathOf("missing.png")), quor::Exception);
        EXPECT_THROW(graphics.addTemporary(nullptr), quor::Exception);
        EXPECT_THROW(graphics.addTemporary(Graphic::fromItem(logo->item())), quor::Exception);
    }));
    // Of a name given besides the path, only the last part is stored.
    EXPECT_EQ(graphics.addGraphicFromFile(path, "C:\\img\\Logo.png")->name(), "Logo.png");
    EXPECT_FALSE(graphics.findGraphic("C:\\img\\logo.png"));
    EXPECT_EQ(graphics.getText(graphics.index(0, 0), quor::ValueRole::SecondText), path);
    EXPECT_EQ(graphics.getText(graphics.index(1, 0), quor::ValueRole::SecondText), "Logo.png");
}

TEST_F(Graphics, KeepAlphaOnDisplaysThatHaveIt) {
    GraphicSetup modern(DISPLAY_JW6);
    const GuardedPtr<Graphic> veil = modern.addGraphic("veil.png", {100, 50}, {1, 2, 3, 128});
    EXPECT_TRUE(veil->displayImage().HasAlpha());
    // Here a pixel takes 4 bytes instead of 2: 100 x 50 x 4.
    EXPECT_EQ(veil->uncompressedSize(), 20000u);
}

TEST_F(Graphics, AreReadInTheirOldForms) {
    // The item says 1 x 1, but the PNG holds 3 x 2, and the data wins.
    const GuardedPtr<Graphic> file = addOld("a.png", {1, 1}, encodePng(plainImage({3, 2}, {7, 8, 9})));
    // 4 x 4 pixels of 2 bytes make 32, here "P6" and 30 bytes. A PPM picture also starts with P6,
    // yet this data must be read as raw pixels.
    const GuardedPtr<Graphic> raw = addOld("b.bmp", {4, 4}, "P6" + std::string(30, '\xff'));
    // 5 x 4 pixels need 40 bytes, so 32 are too few.
    const GuardedPtr<Graphic> tooShort = addOld("c.bmp", {5, 4}, std::string(32, '\xff'));
    const GuardedPtr<Graphic> lost = addOld(pathOf("d.bmp"), {5, 4}, "");
    EXPECT_EQ(file->size(), wxSize(3, 2));
    // A pixel of 16 set bits has 5 bits each of red and blue and 6 of green; the missing low bits
    // stay 0, which gives 248, 252 and 248.
    EXPECT_EQ(pixelOf(raw->image(), 3, 3), (ColourRgba{248, 252, 248}));
    for (const auto& failed : {tooShort, lost}) {
        EXPECT_EQ(failed->size(), wxSize());
        EXPECT_EQ(failed->loadError(), "Load failed");
        EXPECT_FALSE(failed->store());
    }
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { raw->store(); }));
    EXPECT_FALSE(raw->item()->hasValue(VID_DATA));
    EXPECT_EQ(pixelOf(raw->image(), 3, 3), (ColourRgba{248, 252, 248}));
}

TEST_F(Graphics, WithoutDataAreConvertedWhileTheSetupLoads) {
    const GuardedPtr<Graphic> linked = addOld(writePicture("a.png", {6, 5}), {6, 5}, "");
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_TRUE(linked->isOk()); }));
    const quor::String path = withFileExtension(*setup, pathOf("old"));
    setup->saveAs(path);
    EXPECT_EQ(::Setup::openPreview(path)->part<GraphicModel>().graphicAt(0)->storedSize(), 0u);

    const std::shared_ptr<::Setup> opened = ::Setup::openShared(path);
    // Comes after openShared(), which needs the file for the conversion; from here the picture has
    // to be in the setup.
    quor::deleteFile(pathOf("a.png"));
    EXPECT_TRUE(opened->isModified());
    EXPECT_EQ(opened->part<GraphicModel>().graphicAt(0)->size(), wxSize(6, 5));
    EXPECT_TRUE(reopensUnmodified(*opened));
}

TEST_F(Graphics, AreRescaledUnderFreeNamesAndRebuiltFromTheirSource) {
    // The name is cut at its first dot, so a.b.png gives a-64x32.png, and the next copies get -1
    // and -2.
    const auto original = Graphic::temporaryFromFile(writePicture("a.b.png", {200, 100}, {10, 0, 0}));
    const GraphicResizeParams params{false, false, 0.25, 0.2, 3, -2, {1, 2, 3, 4}, false, 64, 32};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { graphics.addRescaledGraphic(params, *original); }));
    EXPECT_EQ(graphics.addRescaledGraphic(params, *original)->displayName(), "a-64x32-1.png");
    EXPECT_EQ(graphics.addRescaledGraphic(params, *original)->displayName(), "a-64x32-2.png");
    const GuardedPtr<Graphic> small = graphics.findGraphic("a-64x32.png");
    EXPECT_EQ(GraphicResizeParams::readFrom(*small->templateItem()), params);

    writePicture("a.b.png", {200, 100}, {20, 0, 0});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { small->reloadFromSource(); }));
    EXPECT_EQ(small->size(), wxSize(64, 32));
    EXPECT_EQ(pixelOf(small->image(), 10, 10), (ColourRgba{20, 0, 0}));
    const GuardedPtr<Graphic> smaller =
        graphics.addRescaledGraphic({.targetWidth = 16, .targetHeight = 8}, *small)->graphicAt(0);
    writePicture("a.b.png", {200, 100}, {30, 0, 0});
    EXPECT_TRUE(small->hasSource() && smaller->hasSource());
    // small comes first, so smaller gets 30 whether it is built from small or from the file.
    small->reloadFromSource();
    smaller->reloadFromSource();
    EXPECT_EQ(smaller->size(), wxSize(16, 8));
    EXPECT_EQ(pixelOf(smaller->image(), 2, 2), (ColourRgba{30, 0, 0}));
    // Takes back both reloads, the addition of smaller and the first reload, so small shows the 10
    // it was made with.
    for (int step = 0; step < 4; ++step) history.undo();
    EXPECT_EQ(pixelOf(small->image(), 10, 10), (ColourRgba{10, 0, 0}));

    EXPECT_TRUE(
        changesNothing(*setup, [&] { EXPECT_THROW(small->replaceFile(pathOf("no.png")), quor::Exception); }));
    small->replaceFile(pathOf("a.b.png"));
    EXPECT_FALSE(small->templateItem());
}

TEST_F(Graphics, AreThoseOfTheirFileWherePagesShowThem) {
    const quor::String path = writePicture("photo.png", {40, 20});
    const GuardedPtr<Graphic> strip =
        graphics
            .addRescaledGraphic({.targetWidth = 40, .targetHeight = 3}, *Graphic::temporaryFromFile(path))
            ->graphicAt(0);
    addSelector("Gear").setGraphic(0, strip);
    EXPECT_EQ(graphics.nameOfFile(path), path) << "a selector may show only a part of it";
    // The if statement ends the undo scope before nameOfFile() is asked again below.
    if (const SetupUndoScope scope(*setup, "Add gauge"); true)
        graphicSourceForGraphic(strip->item())->assignTo(*getPageItem(*setup, 1)->appendItem(TID_GAUGE));
    EXPECT_EQ(graphics.nameOfFile(path), "photo-40x3.png");
}

TEST_F(Graphics, KeepTheirUsersWhenReplaced) {
    const GuardedPtr<Graphic> old = addGraphic("old.png", {4, 4}, {1, 0, 0});
    const RCPtr<SetupItem> first = addGauge(old), second = addGauge(old);
    const quor::String path = writePicture("new.png", {8, 8}, {2, 0, 0});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { old->replaceFile(path); }));
    EXPECT_EQ(shownBy(first), "new.png 2");
    EXPECT_EQ(shownBy(second), "new.png 2");

    const GuardedPtr<Graphic> other = addGraphic("other.png");
    const RCPtr<SetupItem> third = addGauge(other);
    // new.png is already a graphic here, so other is merged into it: its gauge moves over, its
    // pointer becomes null and one row remains.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { other->replaceFile(path); }));
    EXPECT_FALSE(other);
    EXPECT_EQ(graphics.rowCount(), 1);
    EXPECT_EQ(shownBy(third), "new.png 2");

    const RCPtr<SetupItem> fourth = addGauge(addGraphic("last.png"));
    writePicture("new.png", {8, 8}, {3, 0, 0});
    // Row 1 is last.png. Merging it also reads the changed file in, so the gauges that already
    // showed new.png turn from 2 to 3.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { graphics.graphicAt(1)->replaceFile(path); }));
    EXPECT_EQ(shownBy(fourth), "new.png 3");
    EXPECT_EQ(shownBy(third), "new.png 3") << "it is the same file";
}

TEST_F(Graphics, ShowWhatTheyShowedWhenRandomEditsAreUndone) {
    std::mt19937 random(34);
    std::vector<RCPtr<SetupItem>> gauges;
    // Each number is both file name and red value. Only the first 8 files are imported, so a
    // replacement may bring in a new graphic or meet one that exists.
    for (uint8_t number = 0; number < 12; ++number) {
        const quor::String path = writePicture(std::to_string(number) + ".png", {2, 2}, {number, 0, 0});
        if (number < 8) graphics.addGraphicFromFile(path);
    }
    while (gauges.size() < 20) gauges.push_back(addGauge(graphics.graphicAt(random() % 8)));
    const auto shown = [&] {
        std::vector<std::string> all;
        for (const RCPtr<SetupItem>& gauge : gauges) all.push_back(shownBy(gauge));
        return all;
    };
    for (int round = 0; round < 30; ++round) {
        std::vector<std::vector<std::string>> before;
        // Removing or merging takes a row away, so the loop comes to an end. At least two rows are
        // needed for next to differ from one.
        while (graphics.rowCount() > 1) {
            const int rows = graphics.rowCount(), row = random() % rows, number = random() % 12;
            const GuardedPtr<Graphic> one = graphics.graphicAt(row),
                                      next = graphics.graphicAt((row + 1) % rows);
            const auto shownOf = [](const quor::String& name) {
                // stoi() stops at the dot, so 7.png becomes "7.png 7", the form that shownBy()
                // returns.
                return name.toUtf8() + " " + std::to_string(std::stoi(name.toUtf8()));
            };
            const std::string was = shownOf(one->name()), file = std::to_string(number) + ".png";
            std::string becomes = "none";
            // One snapshot is kept per undo step; expected is a copy of it, changed below for the
            // gauges that showed the edited graphic.
            std::vector<std::string> expected = before.emplace_back(shown());
            if (const int edit = random() % 4; edit == 0) {
                one->removeFromSetup();
            } else if (edit == 1) {
                becomes = shownOf(next->name());
                one->mergeInto(*next->item());
            } else {
                becomes = shownOf(file);
                one->replaceFile(pathOf(file));
            }
            std::ranges::replace(expected, was, becomes);
            ASSERT_EQ(shown(), expected);
            if (was == becomes) before.pop_back(); // replacing a file by itself makes no step
        }
        // Undoes the round step by step, so the next one starts with 8 graphics again.
        for (; !before.empty(); before.pop_back()) {
            history.undo();
            ASSERT_EQ(shown(), before.back());
        }
    }
}

TEST_F(Graphics, AnnounceOnlyWhatShows) {
    const GuardedPtr<Graphic> logo = graphics.findOrCreateGraphic(writePicture("logo.png", {4, 4}));
    int ofList = 0, ofGraphic = 0;
    graphics.changed.connect([&] { ++ofList; });
    logo->changed.connect([&] { ++ofGraphic; });
    // A handler may read the list at once, so at each announcement the graphic must be either
    // usable or already gone.
    graphics.changed.connect([&] { EXPECT_TRUE(graphics.rowCount() == 0 || graphics.graphicAt(0)->isOk()); });
    logo->setDithered(false);
    EXPECT_FALSE(logo->isDithered());
    EXPECT_EQ(std::pair(ofList, ofGraphic), std::pair(0, 0));
    writePicture("logo.png", {4, 4}, {0, 0, 1});
    logo->reloadFromSource();
    EXPECT_EQ(std::pair(ofList, ofGraphic), std::pair(1, 1));
    history.undo();
    EXPECT_EQ(std::pair(ofList, ofGraphic), std::pair(2, 2));
    logo->removeFromSetup();
    EXPECT_FALSE(logo);
    EXPECT_GT(ofList, 2);
}

TEST_F(Graphics, AreListedBeforeSelectors) {
    const GuardedPtr<GraphicSource> gear = &addSelector("Gear");
    addSelector("Flag");
    add(ChannelKind::Scalar, "Oil");
    int changes = 0;
    inputs.changed.connect([&] { ++changes; });
    for (const char* name : {"C:\\a.png", "b.png", "c.png"}) addGraphic(name);
    EXPECT_GE(changes, 3);
    // Three graphics, then Gear and Flag, though these were added first; the scalar channel Oil is
    // not listed.
    ASSERT_EQ(inputs.rowCount(), 5);
    EXPECT_EQ(inputs.nameAt(0), "C:\\a.png");
    EXPECT_EQ(inputs.getText(inputs.index(0, 0)), "a.png");
    EXPECT_FALSE(inputs.isSelectorRow(2));
    EXPECT_TRUE(inputs.isSelectorRow(3));
    EXPECT_EQ(inputs.findByName("Flag").row(), 4);
    EXPECT_EQ(inputs.findBySource(gear).row(), 3);
    EXPECT_FALSE(inputs.findByName("B.png").isValid());
    EXPECT_FALSE(inputs.sourceAt(5) || inputs.sourceAt(-1));
    EXPECT_EQ(graphics.rowOfItem(nullptr), -1);

    GraphicListModel some(inputs);
    some.append(gear);
    EXPECT_EQ(some.sourceForItem(gear->item()), gear);
    channels.eraseRow(channels.findByName("Gear")->row());
    EXPECT_FALSE(gear);
    EXPECT_EQ(inputs.rowCount(), 4);
    // some was given the selector that is now lost, and must answer with an empty name.
    EXPECT_EQ(some.nameAt(0), "");
}

using GraphicThumbnails = WindowTest;

TEST_F(GraphicThumbnails, KeepTheShapeAndHaveKeysOfTheirOwn) {
    const auto wide = Graphic::temporaryFromBitmap("a.png", plainImage({200, 100}, {1, 0, 0}));
    EXPECT_EQ(wide->scaledBitmap({50, 50}).GetSize(), wxSize(50, 25));
    // Keeping the shape would make the height half a pixel, so each side is at least 1; the same
    // holds for zero and negative sizes.
    EXPECT_EQ(wide->scaledBitmap({1, 1000}).GetSize(), wxSize(1, 1));
    EXPECT_EQ(wide->scaledBitmap({-4, 0}).GetSize(), wxSize(1, 1));
    EXPECT_TRUE(wide->scaledBitmap({200, 100}).IsSameAs(wide->bitmap()));
    EXPECT_NE(wide->hash(), Graphic::temporaryFromBitmap("a.png", plainImage({200, 100}, {2, 0, 0}))->hash());
    // Both pictures have 20000 equal pixels, so only a hash that includes the shape tells them
    // apart.
    EXPECT_NE(wide->hash(), Graphic::temporaryFromBitmap("a.png", plainImage({100, 200}, {1, 0, 0}))->hash());
}

} // namespace
