/*
 * Checks the notes of a log, an XML tree of fields that are found by paths such as
 * notes/main/details/driver. New notes already have their fields. fromText() replaces them by
 * those of a text and fills in what the text lacks, or leaves nothing if it holds no notes;
 * buildSkeleton() then brings the fields back. toText() is also checked with another program's XML
 * parser.
 */
#include "logdata/stf/log_notes.h"

#include <fstream>

#include <gmock/gmock.h>

#include "framework/base/translate.h"
#include "support/damaged_input.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

using qtr::LogNotes;
using testing::HasSubstr;
using testing::Not;

TEST(LogNotesTest, AreReadBackAsTheUserWroteThem) {
    const char* const path = "notes/main/details/other";
    // White space at both ends, an empty text and pieces that look like markup, placeholders or
    // character references must come back unchanged.
    for (const char* const text : {"Æther & <mud> \"wet\"", "  two\n\tlines  ", "", "%0 &#10;"}) {
        LogNotes notes, copy;
        EXPECT_TRUE(notes.setValue(path, text));
        EXPECT_TRUE(copy.fromText(notes.toText()));
        EXPECT_EQ(copy.value(path), text);
        EXPECT_EQ(copy.toText(), notes.toText());
    }
}

TEST(LogNotesTest, KeepFieldsOfTheUserAndAddThoseThatOlderTextsLack) {
    LogNotes notes;
    EXPECT_TRUE(notes.fromText(
        R"(<notes><main><details><driver value="Ann"/></details><user><fuel name="Fuel" value="40"/></user>)"
        R"(<weather><air_temp value="70" quantity="temperature" unit="F"/></weather></main></notes>)"));
    EXPECT_EQ(notes.value("notes/main/details/driver"), "Ann");
    EXPECT_EQ(notes.value("notes/main/user/fuel"), "40");
    // The field keeps its own value and unit, and only gets the name that it lacked.
    EXPECT_THAT(notes.toText().toUtf8(),
                HasSubstr(R"(value="70" quantity="temperature" unit="F" name="Air)"));
    EXPECT_THAT(notes.toText().toUtf8(), HasSubstr(R"(name="Wind Speed" quantity="speed" unit="km/h")"));
    EXPECT_TRUE(notes.setValue("notes/main/weather/wind_speed", "12"));

    // A path without a field gives false and isn't added to the tree.
    EXPECT_FALSE(notes.setValue("notes/main/details/shoe_size", "12"));
    EXPECT_THAT(notes.toText().toUtf8(), Not(HasSubstr("shoe_size")));
}

TEST(LogNotesTest, AreEmptyAfterATextThatHoldsNone) {
    for (const char* const text :
         {"", "<notes/>", "<main><notes/></main>", "<notes><main>", "Sunny, 20 °C"}) {
        LogNotes notes;
        EXPECT_FALSE(notes.fromText(text)) << text;
        // New notes would accept this value, so it is the failed reading that has emptied them.
        EXPECT_FALSE(notes.setValue("notes/main/details/driver", "Ann")) << text;
        notes.buildSkeleton();
        EXPECT_TRUE(notes.setValue("notes/main/details/driver", "Ann")) << text;
    }
}

TEST(LogNotesTest, TellDatesAsPeopleWriteThem) {
    const auto noon = quor::DateTime::fromCivil(2026, 3, 5, 12, 30);
    const std::pair<const char*, quor::DateTime> dates[] = {
        {"5 Mar 2026, 12:30", noon},
        {"March 5 2026 12:30", noon},
        {"20260305T123000", noon},
        {"last week", {}},
        {"", {}},
    };
    LogNotes notes;
    for (const auto& [text, date] : dates) {
        notes.setValue("notes/main/dates/logged", text);
        EXPECT_EQ(notes.loggedDate(), date) << text;
    }
    EXPECT_EQ(notes.readDate("notes/main/dates/never"), quor::DateTime());
    notes.setCreatedNow();
    // Needs a machine whose clock is at 5 March 2026 or later.
    EXPECT_GE(notes.createdDate().julianDay, noon.julianDay);
}

TEST(LogNotesTest, NameTheLogger) {
    LogNotes notes;
    // 27 follows 25, so its empty name also shows that the name of the logger before it is
    // removed.
    for (const auto& [type, name] : {std::pair(25, "XQ1"),
                                     {27, ""},
                                     {1, "XQ50 logger"},
                                     {33, "QLD logger"},
                                     {0, ""},
                                     {31, "TRIXQ3"},
                                     {34, ""}}) {
        notes.setLoggerType(uint16_t(type));
        EXPECT_EQ(notes.value("notes/main/logger/type"), name) << type;
    }
    notes.setRunTime(75'500'000'000);
    EXPECT_EQ(notes.value("notes/main/log/run_time"), "01:15.500");
}

TEST(LogNotesTest, AreXmlThatOtherProgramsRead) {
    const TemporaryFolder folder;
    LogNotes notes;
    notes.setValue("notes/main/details/driver", "Zoë <\"&'> O\tNeill\n");
    const std::string file = (folder.path / "notes.xml").string();
    std::ofstream(file) << notes.toText().toUtf8();
    EXPECT_EQ(printedBy("xmllint --noout '" + file + "' 2>&1"), "");
    // XML parsers turn plain tabs and line breaks in attributes into spaces, so these must have
    // been written as character references. Of the two line breaks expected, the first belongs to
    // the value and xmllint prints the second.
    EXPECT_EQ(printedBy("xmllint --xpath 'string(/notes/main/details/driver/@value)' '" + file + "'"),
              "Zoë <\"&'> O\tNeill\n\n");
}

TEST(LogNotesTest, SurviveDamage) {
    EXPECT_TRUE(survivesDamage(LogNotes().toText().toUtf8(), [](const std::string& text) {
        LogNotes notes;
        // The result doesn't matter, since some damaged texts can still be read: either way, the
        // driver must be settable after buildSkeleton().
        notes.fromText(quor::String(text));
        notes.buildSkeleton();
        EXPECT_TRUE(notes.setValue("notes/main/details/driver", "Ann"));
    }));
}
