/*
 * Tests where library pages come from: the open setup, a single file or a watched folder, and the
 * cache and model around them. LibrarySources writes real packages, changes them with shell
 * commands and compares what the sources list. Scans and drawings run on workers of the cache
 * context, so a test calls load() and then waits with finish() or shows() until the results have
 * been delivered. How much work was done is read from the log, where lines about previews are
 * counted.
 */
#include <gmock/gmock.h>

#include "framework/base/log.h"
#include "graphics/bitmaps/image_files.h"
#include "screens/library/library_setup.h"
#include "screens/library/screen_library_model.h"
#include "screens/library/screen_library_sort_proxy.h"
#include "screens/library/screen_library_source_dir.h"
#include "screens/library/screen_library_source_file.h"
#include "screens/library/screen_library_source_setup.h"
#include "setup/model/setup_pages.h"
#include "support/damaged_input.h"
#include "support/edit_checks.h"
#include "support/printed_by.h"
#include "support/window_test.h"

using quor::String;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

TEST(Thumbnails, FitTheirPlaceAndNeverGrow) {
    // The picture is 800 x 480. The tighter side decides: a width of 100 gives 100 * 480 / 800 =
    // 60, although a height of 120 would be allowed. -1 leaves a side open, 0 x 0 asks for the
    // full size, and 9000 x 9000 is held at 480.
    const struct {
        wxSize asked;
        int height;
    } cases[] = {{{200, 120}, 120}, {{100, 120}, 60}, {{400, 120}, 120},  {{-1, 50}, 50},
                 {{100, -1}, 60},   {{0, 0}, 480},    {{9000, 9000}, 480}};
    for (const auto& each : cases)
        EXPECT_EQ(thumbnailHeight(each.asked, {800, 480}), each.height)
            << each.asked.x << 'x' << each.asked.y;
}

TEST(LibraryCacheData, ComesBackWholeAndRefusesWhatIsDamaged) {
    const TemporaryFolder folder;
    const String file = (folder.path / "description").string();
    // The values are chosen to get lost easily: the time is above 2^53, so a detour through a
    // double would change its last digit, and the texts contain quotes, markup characters, line
    // breaks and outer spaces. The second page has just a number, which tests the defaults.
    const ScreenLibraryCacheData data{
        "/a <b>/ü.qvn",
        133'000'000'000'000'001,
        "abc",
        " Wet\n& cold ",
        {800, 480},
        {{3, "def", "3: \"Race\"", "One\nTwo", "a;b", true, true, true, true, false}, {.page = 253}}};
    data.save(file);
    EXPECT_EQ(ScreenLibraryCacheData::load(file), data);

    const auto read = [&](const std::string& text) {
        quor::writeFileBytes(file, text);
        return ScreenLibraryCacheData::load(file);
    };
    EXPECT_TRUE(survivesDamage(quor::readFileBytes(file), read, 100));
    const std::string end =
        R"( height="2"/><pages><item page="4" is_default="1"/></pages></DashSetupCacheData>)";
    EXPECT_THAT(read(R"(<DashSetupCacheData><screen_size width="3")" + end).pages,
                ElementsAre(ScreenLibraryPageInfo{.page = 4, .isDefault = true, .isEnabled = true}));
    EXPECT_THROW(read(R"(<DashSetupCacheData><screen_size width="0")" + end), quor::Exception);
}

class LibrarySources : public WindowTest, protected LibrarySetup {
  protected:
    LibrarySources() {
        quor::logging::Log::install(std::make_unique<quor::logging::FileLoggerPolicy>(logFile));
    }
    ~LibrarySources() override { quor::logging::Log::install(nullptr); }

    /// Runs a command in the folder of the packages, and returns what it prints.
    std::string shell(const std::string& command) const {
        return printedBy("cd '" + at("").toUtf8() + "' && " + command);
    }
    int logged(const std::string& text) const {
        return std::ranges::count_if(quor::readLinesUtf8(logFile),
                                     [&](const String& line) { return line.Contains(String(text)); });
    }
    // The tests measure work by such messages, so a change of their wording in the library has to
    // be repeated here.
    int renderings() const { return logged("Screen Library: preview setup: "); }

    /// Waits until the workers are done, and all their results are delivered.
    void finish() {
        // The stages are a scan, cached descriptions, checked descriptions, and missing pictures.
        for (int stage = 0; stage < 4; ++stage) {
            // An idle cache isn't enough, as results may still wait for delivery. The marker
            // posted afterwards is delivered behind them. Handling a result can start the next
            // stage, hence the repetition.
            ASSERT_TRUE(runUntil([&] { return !cache.isBusy(); }));
            bool isDelivered = false;
            cache.primaryService().post(
                &cache, [] { return true; }, [&](bool) { isDelivered = true; },
                [](const quor::Exception&) {});
            ASSERT_TRUE(runUntil([&] { return isDelivered; }));
        }
    }
    std::shared_ptr<ScreenLibrarySourceFile> loaded(const String& path) {
        auto source = std::make_shared<ScreenLibrarySourceFile>(cache, path);
        source->load();
        finish();
        return source;
    }
    bool shows(const ScreenLibrarySource& source, const std::string& names) {
        return runUntil([&] { return namesOf(source) == names; });
    }

    const String logFile = (home.path / "log").string();
    qwx::CacheContext cache{cacheFolder()};
};

// ---- A setup

TEST_F(LibrarySources, ItemsStayWithTheirPages) {
    using Source = ScreenLibrarySourceSetup;
    Source source(&cache, setup, Source::FirstRow::AllScreens);
    std::vector<int> rows;
    source.itemChanged.connect([&](int row) { rows.push_back(row); });
    // The row for all screens comes first, so page n is in row n here, and the count is one higher
    // than the number of pages. Without that row, page 0 has no place and gives -1.
    ASSERT_EQ(source.count(), int(screen.pageIds().size()) + 1);
    const auto all = source.getItem(0), first = source.getItem(1), second = source.getItem(2);
    EXPECT_EQ(all->name(), "All Screens");
    EXPECT_TRUE(all->isPredefinedPage() && !all->isDefaultPage());
    EXPECT_THROW(all->assignTo(page(1)), quor::Exception);
    EXPECT_EQ(Source(&cache, setup).rowFromPageId(0), -1);

    edit([&] { page(2).setName("Race"); });
    edit([&] { page(0).item()->appendItem(TID_KEYPAD_EVENT); });
    EXPECT_THAT(rows, ElementsAre(2, 0));
    EXPECT_EQ(second->name(), "2: Race");
    EXPECT_TRUE(all->info().hasEvents);

    // Item objects belong to pages, not rows: second moves to row 1 with its page, and first
    // becomes page 2. When that page is removed, the test still holds first, which must then
    // refuse pictures and imports.
    screen.movePage(2, 1);
    EXPECT_EQ(source.getItem(1), second);
    EXPECT_EQ(second->name(), "1: Race");
    edit([&] { page(2).item()->remove(); });
    EXPECT_EQ(source.rowFromItem(first.get()), -1);
    EXPECT_FALSE(first->getThumbnail({100, 60}).IsOk());
    EXPECT_THROW(first->assignTo(page(1)), quor::Exception);
    EXPECT_EQ(source.getItem(0), all);
}

TEST_F(LibrarySources, APageIsDrawnOnceForEachChange) {
    const ScreenLibrarySourceSetup source(&cache, setup);
    ScreenLibraryItem& item = *source.getItem(0);
    const auto redAt = [&](wxSize size) { return item.getThumbnail(size).ConvertToImage().GetRed(1, 1); };
    EXPECT_EQ(item.getThumbnail({-1, 60}).GetHeight(), 60);
    EXPECT_EQ(item.getFullImage().GetSize(), page(1).screenSize());
    edit([&] {
        page(1).setColour(&GaugeDefaults::screen, {200, 0, 0}); // takes effect when the step ends
        EXPECT_EQ(redAt({-1, 60}), 0);
        EXPECT_EQ(redAt({0, 0}), 200) << "the whole picture is never kept";
    });
    EXPECT_EQ(redAt({-1, 60}), 200);
}

TEST_F(LibrarySources, ChosenPagesStandInOrder) {
    ScreenLibrarySourceSetupSelection source(nullptr, setup);
    source.setPageIds({3, 77, 1});
    // The pages are listed by number, not in the order given, so page 3 is in row 1 behind page 1.
    // The second call must keep its item object.
    const auto third = source.getItem(1);
    source.setPageIds({3, 0});
    EXPECT_EQ(namesOf(source), "All Screens,Screen 3");
    EXPECT_EQ(source.getItem(1), third);

    const wxImage tile = source.getItem(0)->getThumbnail({80, 48}).ConvertToImage();
    EXPECT_EQ(tile.GetSize(), wxSize(80, 48));
    EXPECT_EQ(tile.GetRed(2, 2), 34);
    EXPECT_EQ(tile.GetRed(40, 24), 51);
}

// ---- A file

TEST_F(LibrarySources, OtherToolsUnderstandTheCache) {
    const auto source = loaded(savePackage("rain.v2.qvnscreen"));
    ASSERT_EQ(namesOf(*source), "rain");
    const std::string hash = source->getItem(0)->info().imageHash;
    const auto object = [](const std::string& key) {
        // Objects are filed under their 40-digit SHA-1: the first 2 digits name the folder, the
        // other 38 the file. The fixed length also cuts off the line break at the end of a shell
        // result.
        return "../cache/objects/" + key.substr(0, 2) + "/" + key.substr(2, 38);
    };
    EXPECT_EQ(shell("sha1sum " + object(hash)).substr(0, 40), hash);
    // Two steps lead to the description: the index maps the SHA-1 of the package to a key, and the
    // object of that key is the XML with the hash of the picture.
    const std::string key =
        shell("sqlite3 ../cache/index.db \"SELECT value FROM kv WHERE key='$(sha1sum rain* | cut -c1-40)'\"");
    EXPECT_THAT(shell("xmllint --xpath 'string(/DashSetupCacheData/pages/item/@image_hash)' " + object(key)),
                HasSubstr(hash));
}

TEST_F(LibrarySources, AFileIsOpenedOnlyForNewContents) {
    const String path = savePackage("a.qvnscreen");
    const auto source = loaded(path);
    shell("cp a.qvnscreen b.qvnscreen && mkdir sub && cp a.qvnscreen sub/");
    for (int visit = 0; visit < 2; ++visit) {
        EXPECT_EQ(namesOf(*loaded(path)), "a");
        // A description found through equal contents must still carry the path of the file that
        // was asked for.
        EXPECT_EQ(loaded(at("sub/a.qvnscreen"))->getItem(0)->sourcePath(), at("sub/a.qvnscreen"));
        EXPECT_EQ(namesOf(*loaded(at("b.qvnscreen"))), "b");
    }
    EXPECT_EQ(renderings(), 2) << "equal files are drawn once for each name";

    shell("touch -d tomorrow a.qvnscreen");
    const auto touched = loaded(path);
    ASSERT_EQ(touched->count(), 1);
    EXPECT_EQ(touched->getItem(0)->modifiedTime(), quor::getFileModifiedTime(path));
    EXPECT_EQ(renderings(), 2);

    // The file gets other contents with the same date. The cached description is wrong then, and has to be
    // replaced.
    edit([&] { page(1).setName("New"); });
    savePackage("c.qvnscreen");
    // touch -r copies the date and mv replaces the file, so a comparison by date can't notice the
    // change.
    shell("touch -r a.qvnscreen c.qvnscreen && mv c.qvnscreen a.qvnscreen");
    source->changed.connect([&] { EXPECT_EQ(source->count(), 1) << "its tiles never vanish"; });
    source->load();
    source->load();
    finish();
    EXPECT_EQ(namesOf(*source), "1: New");
}

TEST_F(LibrarySources, MissingPicturesAreDrawnAgainOnce) {
    setup->saveCopy(at("a.jw24.qvn"));
    const auto source = loaded(at("a.jw24.qvn"));
    const int count = source->count();
    ASSERT_EQ(count, int(screen.pageIds().size()));
    const auto askForAll = [&](int height) {
        int found = 0;
        for (int row = 0; row < source->count(); ++row)
            found += source->getItem(row)->getThumbnail({-1, height}).IsOk();
        return found;
    };
    shell("rm -r ../cache/objects/*");
    EXPECT_TRUE(runUntil([&] { return askForAll(40) == count; }));
    EXPECT_EQ(source->getItem(0)->getThumbnail({-1, 40}).GetHeight(), 40);
    // One drawing for the first load and one for the missing pictures: a single pass over the file
    // serves all its pages.
    EXPECT_EQ(renderings(), 2);

    source->load();
    finish();
    shell("rm -r ../cache/objects/* a.jw24.qvn");
    for (int paint = 0; paint < 3; ++paint) {
        // The objects and the file are gone, so redrawing fails. The failure is remembered: three
        // rounds of painting log it once, and the tiles stay.
        EXPECT_EQ(askForAll(50), 0);
        finish();
    }
    EXPECT_EQ(source->count(), count);
    EXPECT_EQ(logged("Screen Library: fail preview: "), 1);
}

TEST_F(LibrarySources, ImportingWhatHasGoneSaysSo) {
    addBar(1);
    const auto item = loaded(savePackage("a.qvnscreen"))->getItem(0);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { item->assignTo(page(2)); }));
    // The file now holds page 3 under the same name. The item describes the former contents, so
    // importing has to fail instead of bringing in a page the user didn't choose.
    savePackage("a.qvnscreen", 3);
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_THROW(item->assignTo(page(4)), quor::Exception); }));
    shell("rm a.qvnscreen");
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_THROW(item->assignTo(page(4)), quor::Exception); }));
}

TEST_F(LibrarySources, ALockedSetupShowsItsStoredPicturesAndGivesNoPages) {
    Velmora5::Session locked;
    SetupItemAdaptor contents = SetupItemAdaptor(locked.root()).appendItem(TID_SETUP);
    contents.insertValueT<uint16_t>(VID_DISPLAY_TYPE, DISPLAY_JW24);
    for (const uint16_t id : {1, 2})
        contents.appendItem(TID_SCREEN_PAGES).insertValueT<uint16_t>(VID_IDNUM, id);
    wxImage grey(page(1).screenSize());
    grey.Clear(99);
    // Index 1 is the second page. It alone has a stored picture, and so it alone is listed.
    contents.getItem(TID_SCREEN_PAGES, 1).insertData(encodePng(grey));
    ASSERT_EQ(locked.saveFile(at("a.jw24.qvnp")), 0U);

    const auto source = loaded(at("a.jw24.qvnp"));
    ASSERT_EQ(namesOf(*source), "Screen 2");
    ASSERT_TRUE(runUntil([&] { return source->getItem(0)->getFullImage().IsOk(); }));
    EXPECT_EQ(source->getItem(0)->getFullImage().ConvertToImage().GetRed(5, 5), 99);
    EXPECT_TRUE(changesNothing(
        *setup, [&] { EXPECT_THROW(source->getItem(0)->assignTo(page(1)), quor::Exception); }));

    std::string damaged = encodePng(grey);
    // One flipped bit in the middle leaves the PNG header intact, so the damage shows only on
    // decoding.
    damaged[damaged.size() / 2] ^= 1;
    contents.getItem(TID_SCREEN_PAGES, 1).insertData(damaged);
    ASSERT_EQ(locked.saveFile(at("b.jw24.qvnp")), 0U);
    const ScreenLibrarySourceSetup opened(&cache, ::Setup::openShared(at("b.jw24.qvnp")));
    ScreenLibraryItem& second = *opened.getItem(opened.rowFromPageId(2));
    EXPECT_FALSE(second.getThumbnail({100, 60}).IsOk());
    EXPECT_TRUE(second.isPictureDamaged()) << "it isn't loading";
}

// ---- A folder

TEST_F(LibrarySources, AFolderFollowsTheShell) {
    savePackage("b.qvnscreen");
    ScreenLibrarySourceDir source(cache, at(""), true), flat(cache, at(""), false);
    source.load();
    flat.load();
    EXPECT_TRUE(shows(source, "b"));
    const auto first = source.getItem(0);

    shell("cp b.qvnscreen A.QVNSCREEN && mkdir sub && cp b.qvnscreen sub/c.qvnscreen");
    // Files of the folder itself come first, sorted without regard to case, then those of
    // subfolders. That's why c stays last after A has become d.
    EXPECT_TRUE(shows(source, "A,b,c"));
    EXPECT_TRUE(shows(flat, "A,b"));
    EXPECT_EQ(source.getItem(1), first);
    shell("mv A.QVNSCREEN d.qvnscreen");
    EXPECT_TRUE(shows(source, "b,d,c"));
    shell("touch -d tomorrow d.qvnscreen");
    EXPECT_TRUE(runUntil([&] {
        // Checked on each poll: while the new date is taken over, the list must not lose or
        // reorder tiles even for a moment.
        EXPECT_EQ(namesOf(source), "b,d,c");
        return source.getItem(1)->modifiedTime() == quor::getFileModifiedTime(at("d.qvnscreen"));
    }));
    shell("rm -r sub && echo spoilt > b.qvnscreen");
    EXPECT_TRUE(shows(source, "d"));
    shell("rm -r ../screens");
    EXPECT_TRUE(shows(source, ""));
    // Several files can hold a page with the same number, so a folder has no single row for it.
    EXPECT_THROW(source.rowFromPageId(1), quor::InternalException);
}

TEST_F(LibrarySources, TheMostRecentFileIsThatOfTheShell) {
    savePackage("a.qvnscreen");
    shell(
        "cp a.qvnscreen b.qvnscreen; cp a.qvnscreen c.qvnscreen; touch -d tomorrow b*; touch -d yesterday "
        "c*");
    ScreenLibraryModel model(std::make_shared<ScreenLibrarySourceDir>(cache, at(""), false));
    ScreenLibrarySortProxy sorted(model);
    sorted.setSourceModel(&model);
    sorted.setOrder(ScreenLibrarySortMode::DateDesc);
    model.source().load();
    finish();
    std::string listing;
    // The pages have no names, so the tiles show the file names without extension, and adding it
    // again gives the lines of ls.
    for (int row = 0; row < sorted.rowCount(); ++row)
        listing += sorted.getText({row, 0}).toUtf8() + ".qvnscreen\n";
    EXPECT_EQ(listing, shell("ls -t"));
}

TEST_F(LibrarySources, AFolderShowsItsGoodFilesAndLogsTheOthers) {
    setup->saveCopy(at("a.jw24.qvn"));
    addBar(1);
    savePackage("z.qvnscreen");
    shell(
        ": > empty.qvnscreen; head -c 300 z.qvnscreen > cut.qvnscreen; cp /bin/ls foreign.qvn; mkfifo "
        "pipe.qvn;"
        "echo > notes.txt");
    ScreenLibrarySourceDir source(cache, at(""), true);
    source.load();
    finish();
    const int count = int(screen.pageIds().size()) + 1;
    ASSERT_EQ(source.count(), count);
    EXPECT_THAT(namesOf(source), testing::StartsWith("z,Screen 1,Screen 2,"));
    // The three are empty, cut and foreign. The named pipe is passed over without a message, since
    // opening it would block without a writer, and notes.txt has another extension.
    EXPECT_EQ(logged("Screen Library: fail preview: "), 3);
    EXPECT_FALSE(source.getItem(-1) || source.getItem(count));

    std::vector<int> rows;
    source.itemChanged.connect([&](int row) { rows.push_back(row); });
    source.getItem(2)->getThumbnail({100, 60});
    finish();
    EXPECT_THAT(rows, ElementsAre(2));

    const int before = renderings();
    source.load();
    finish();
    EXPECT_EQ(renderings(), before);
    cache.clear();
    source.load();
    finish();
    EXPECT_EQ(renderings(), 2 * before);
    EXPECT_EQ(source.count(), count);

    cache.primaryService().requestStop();
    EXPECT_THROW(source.load(), quor::Exception);
}

// ---- The model

TEST_F(LibrarySources, TheModelGathersTheChangesOfADelivery) {
    const auto source = std::make_shared<ListedPages>(&cache);
    for (uint16_t id = 1; id <= 5; ++id) source->add({.page = id, .imageHash = id < 3 ? "same" : ""});
    ScreenLibraryModel model(source);
    std::vector<int> told;
    model.changed.connect([&](const quor::ModelSelection& rows) { told.push_back(rows.first().row()); });
    const auto deliver = [&](bool isReplaced) {
        told.clear();
        const auto report = [&](bool) {
            // Row 4 is reported twice and out of order, but within one delivery. The model gathers
            // that into one signal per row, ascending: 2, 4. If the source is replaced too, a
            // single signal without a row, seen here as -1, stands for everything.
            for (const int row : {4, 2, 4}) source->itemChanged.emit(row);
            for (int time = 0; isReplaced && time < 2; ++time) source->changed.emit();
        };
        cache.primaryService().post(&cache, [] { return true; }, report, [](const quor::Exception&) {});
        finish();
    };
    deliver(false);
    EXPECT_THAT(told, ElementsAre(2, 4));
    deliver(true);
    EXPECT_THAT(told, ElementsAre(-1));

    EXPECT_TRUE(!model.isDuplicate(0) && model.isDuplicate(1) && !model.isDuplicate(3));
    // The erased page stays alive through this pointer. It must not count any more, as duplicates
    // are sought among the listed pages: the former second page is now row 0 and the first with
    // its hash.
    const auto heldElsewhere = source->items.front();
    source->items.erase(source->items.begin());
    source->changed.emit();
    EXPECT_FALSE(model.isDuplicate(0));
}

} // namespace
