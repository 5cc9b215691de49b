/*
 * Compares TagFilter::matches with an independent implementation of the same rules in SQL, and
 * checks how a filter is stored in XML. Random screens are put into an in-memory database, and
 * each combination of switches and tag names is then evaluated both ways. The index of a screen in
 * the vector is its id in the database, so the two results can be compared directly.
 */
#include "setup/tags/tag_filter.h"

#include <random>
#include <vector>

#include <gtest/gtest.h>

#include "framework/base/string_list.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/sqlite.h"

using quor::String;

namespace {

// The tags are kept as raw text, which may repeat a name or contain empty parts.
struct Screen {
    String tags;
    bool isFavourite;
};

// Includes names that differ only in case, one with a space and one with letters beyond ASCII. The
// names are put between single quotes in the SQL text as they are, so a name with an apostrophe
// would break the query. Each further name doubles the number of filters tested.
const std::vector<String> tagNames{"Race", "race", "Rain", "Driver 2", "Été"};

std::vector<Screen> randomScreens(int count) {
    // The fixed seed gives the same screens in each run, so a failing number of ticks can be
    // reproduced.
    std::mt19937 random(26);
    std::vector<Screen> screens;
    for (int i = 0; i < count; ++i) {
        quor::StringList tags;
        // Draws 0 to 4 names, possibly the same one twice.
        for (auto left = random() % 5; left > 0; --left) tags.push_back(tagNames[random() % tagNames.size()]);
        // About a quarter of the texts get double separators, which leave empty parts between the
        // names.
        screens.push_back({quor::join(tags, random() % 4 ? ";" : ";;"), random() % 3 == 0});
    }
    return screens;
}

/// A database of the screens. It evaluates the filter as a condition in SQL.
class ScreenTable {
  public:
    explicit ScreenTable(const std::vector<Screen>& screens) : database(":memory:") {
        database.exec("CREATE TABLE screen (id INTEGER, favourite INTEGER)");
        database.exec("CREATE TABLE tag (id INTEGER, name TEXT)");
        // Both statements are prepared once and run again for each row.
        quor::SQLite::Statement addScreen(database, "INSERT INTO screen VALUES (?1, ?2)");
        quor::SQLite::Statement addTag(database, "INSERT INTO tag VALUES (?1, ?2)");
        for (size_t id = 0; id < screens.size(); ++id) {
            addScreen.run(int64_t(id), int64_t(screens[id].isFavourite)).finish();
            for (const String& name : quor::split(screens[id].tags, ";"))
                addTag.run(int64_t(id), name.toUtf8()).finish();
        }
    }

    std::vector<int> select(const TagFilter& filter) const {
        const std::string hasTag = "id IN (SELECT id FROM tag WHERE name = '";
        std::vector<std::string> criteria;
        // A favourite without tags isn't untagged; the model counts its rows by the same rule.
        if (filter.untagged) criteria.push_back("(NOT favourite AND id NOT IN (SELECT id FROM tag))");
        if (filter.favourites) criteria.push_back("favourite");
        for (const String& name : filter.tags) criteria.push_back(hasTag + name.toUtf8() + "')");

        const bool isAny = filter.mode == TagFilterMode::Any;
        // The starting value is neutral for its operator, so each criterion can be appended alike.
        // Without criteria it decides alone: Any selects nothing, All selects each screen.
        std::string condition = isAny ? "0" : "1";
        for (const std::string& criterion : criteria) condition += (isAny ? " OR " : " AND ") + criterion;
        // The order by id matches the ascending loop over the screens in the test, as the vectors
        // are compared element by element.
        quor::SQLite::Statement statement(database,
                                          "SELECT id FROM screen WHERE " + condition + " ORDER BY id");
        std::vector<int> ids;
        for (auto run = statement.run(); run.next();) ids.push_back(int(run.integer(0)));
        return ids;
    }

  private:
    quor::SQLite::Db database;
};

} // namespace

TEST(TagFilter, SelectsWhatADatabaseSelects) {
    const std::vector<Screen> screens = randomScreens(300);
    const ScreenTable table(screens);
    // Each bit is one switch: bit 0 untagged, bit 1 favourites, bit 2 the mode, and the bits from
    // 3 on the tag names. Five names make 256 filters. For example, 13 is 1 + 4 + 8: untagged, All
    // and "Race".
    for (unsigned ticks = 0; ticks < 1U << (tagNames.size() + 3); ++ticks) {
        TagFilter filter{.enabled = true, .untagged = (ticks & 1) != 0, .favourites = (ticks & 2) != 0};
        filter.mode = ticks & 4 ? TagFilterMode::All : TagFilterMode::Any;
        for (size_t i = 0; i < tagNames.size(); ++i)
            if (ticks >> (i + 3) & 1) filter.tags.insert(tagNames[i]);

        std::vector<int> matching;
        for (size_t id = 0; id < screens.size(); ++id)
            if (filter.matches(screens[id].tags, screens[id].isFavourite)) matching.push_back(int(id));
        ASSERT_EQ(matching, table.select(filter)) << "ticks " << ticks;
    }
}

TEST(TagFilter, IsKeptInXml) {
    // The ampersand has to be escaped in XML; that it survives is shown by the comparison after
    // loading.
    TagFilter filter{.enabled = true, .untagged = false, .mode = TagFilterMode::All, .tags = {"Rain", "a&b"}};
    quor::ArchiveXml stored(quor::ArchiveMode::Store);
    stored.serializeElement("filter", filter);
    EXPECT_NE(stored.toStdString().find(
                  R"(<filter enabled="1" untagged="0" favourites="1" mode="All"><tags><item>Rain</item>)"),
              std::string::npos)
        << stored.toStdString();

    TagFilter loaded;
    quor::ArchiveXml loading(quor::ArchiveMode::Load);
    loading.parseBytes(stored.toStdString());
    EXPECT_TRUE(loading.serializeElement("filter", loaded));
    EXPECT_EQ(loaded, filter);

    quor::ArchiveXml older(quor::ArchiveMode::Load);
    // Attributes that are missing keep their defaults, and the mode is also read in lower case.
    // The filter is reset in the next call, so that values loaded before can't hide a missing
    // default.
    older.parseBytes(R"(<filter enabled="1" mode="all"/>)");
    older.serializeElement("filter", loaded = {});
    EXPECT_EQ(loaded, (TagFilter{.enabled = true, .mode = TagFilterMode::All}));
}
