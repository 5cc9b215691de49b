/*
 * Checks that units survive being written as XML and read back, that older attribute names are
 * understood, and that units stay within the quantity element around them. readUnitsXml adds to
 * the model it is given and throws an Exception on text it refuses.
 */
#include "framework/units/units_xml.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/log_lines.h"
#include "framework/units/units_model.h"

using namespace quor;
using namespace quor::units;
using testing::ElementsAre;
using testing::EndsWith;

namespace {

/// Returns a unit of pressure, read from its XML element.
Unit read(const std::string& element) {
    UnitsModel units;
    readUnitsXml(units, "<units><quantity id='pressure'>" + element + "</quantity></units>");
    // at() throws if nothing was read, so a test fails instead of reading past the end.
    return units.rows().at(0)->units.at(0);
}

} // namespace

TEST(UnitsXml, HoldsAllThatIsKnownOfAUnit) {
    UnitsModel units;
    UnitQuantity& quantity = units.addQuantity("boost", "Boost & Co");
    quantity.override = true;
    quantity.description = "Above <ambient>";
    quantity.attributes = {{"b", "2"}, {"a", "1"}};
    quantity.addUnit(Unit("Bar", "bar", 1));
    Unit third = Unit("Third", "\u2153", "third", 1.0 / 3, 0.1).withAliases({"3rd", "a third"});
    third.relativeTo = "bar";
    third.attributes = {{"key", ""}};
    quantity.addUnit(third);
    const String text = writeUnitsXml(units);
    // EndsWith leaves open what precedes the root element. The attributes are written in order of
    // their keys, although b was given before a.
    EXPECT_THAT(text.toUtf8(),
                EndsWith(R"(<units><quantity id="boost" name="Boost &amp; Co" override="1">)"
                         R"(<description>Above &lt;ambient&gt;</description><attributes>)"
                         R"(<item><key>a</key><value>1</value></item>)"
                         R"(<item><key>b</key><value>2</value></item></attributes>)"
                         R"(<unit id="boost:bar" name="Bar" unit="bar" m="1" c="0"/>)"
                         R"(<unit id="boost:third" name="Third" unit="&#x2153;" )"
                         R"(m="0.3333333333333333" c="0.1" )"
                         R"(rel_m="0.3333333333333333" rel_c="0.1" rel="bar">)"
                         R"(<attributes><item><key>key</key><value></value></item></attributes>)"
                         R"(<aliases><item>3rd</item><item>a third</item></aliases>)"
                         R"(</unit></quantity></units>)"));

    UnitsModel loaded;
    readUnitsXml(loaded, text);
    EXPECT_EQ(writeUnitsXml(loaded), text);
    // The comparison is exact: the 16 digits written for 1/3 read back as the same double.
    EXPECT_EQ(loaded.findUnit({"third"})->scaling, third.scaling);
    EXPECT_TRUE(loaded.findUnit({"third"})->fromUserFile);
    readUnitsXml(loaded, text);
    // Reading the same text again adds a second quantity instead of merging or replacing the
    // first.
    EXPECT_EQ(loaded.rowCount(), 2);
}

TEST(UnitsXml, UnderstandsOlderAttributes) {
    const Unit old =
        read("<unit id='pressure:x' long_name='Long' display_unit='u' rel='Pa' user_src='pressure:kPa'/>");
    EXPECT_EQ(old.name, "Long");
    EXPECT_EQ(old.abbreviation, "u");
    // user_src wins over rel and loses its quantity prefix.
    EXPECT_EQ(old.relativeTo, "kPa");
    EXPECT_FALSE(old.scaling.isKnown() || old.relativeScaling.isKnown());
    const Unit both = read("<unit name='Name' unit='n' long_name='Long' display_unit='u'/>");
    // The current attributes win over the older ones when an element has both.
    EXPECT_EQ(both.name, "Name");
    EXPECT_EQ(both.abbreviation, "n");
    // Without an id attribute the id stays empty; not even the quantity around it is filled in.
    EXPECT_EQ(both.id, UnitID());
}

TEST(UnitsXml, KeepsUnitsInsideTheirQuantity) {
    // The quantity around the unit replaces the one in its id.
    EXPECT_EQ(read("<unit id='speed:x'/>").id.toText(), "pressure:x");
    EXPECT_EQ(read("<unit id='pressure:x:y' rel='pressure:Pa'/>").relativeTo, "Pa");
    for (const char* element :
         {"<unit id='pressure:kPa' rel='speed:mph'/>", "<unit id='kPa' rel='pressure:Pa'/>"})
        try {
            // The quantity in rel is compared with the one written in the unit's own id. So the
            // second element is refused, even though it stands inside pressure.
            read(element);
            ADD_FAILURE() << element;
        } catch (const Exception& error) {
            EXPECT_EQ(error.message(), "relative unit quanitity does not match unit ID");
        }
}

TEST(UnitsXml, SkipsWhatIsNoQuantity) {
    LogLines log;
    UnitsModel units;
    readUnitsXml(units,
                 "<units><quantity name='Nameless'><unit id='x'/></quantity><quantity id='a'/></units>");
    // The nameless quantity is dropped along with its unit, and reading goes on with the next.
    EXPECT_EQ(units.rowCount(), 1);
    EXPECT_THAT(log.lines,
                ElementsAre(EndsWith("Loading units: Ignored 'quantity' with empty 'id' attribute")));
    readUnitsXml(units, "<other><quantity id='b'/></other>");
    EXPECT_THROW(readUnitsXml(units, "<units><quantity id='c'/>"), Exception);
    // Another root element adds nothing and doesn't throw. The unclosed text throws, and quantity
    // c isn't left behind.
    EXPECT_EQ(units.rowCount(), 1);
}
