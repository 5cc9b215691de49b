/*
 * Lets a text property follow a source property and checks when it shows the source's value, when
 * its own, and whom it tells. Attaching a source makes the property inherit, and its own variable
 * keeps its value meanwhile. The fixture records the values sent by valueChanged in told. The
 * tests also end the source or the property at awkward moments.
 */
#include "widgets/properties/t_property.h"

#include <gtest/gtest.h>

#include "framework/serial/xml/archive_xml.h"

using quor::RCPtr;
using quor::String;

namespace {

class TPropertyTest : public testing::Test {
  protected:
    using Text = quor::TProperty<String>;

    // The variables come before the properties that refer to them, so they are destroyed after
    // them.
    String general = "general";
    String other = "other";
    String own = "own";
    RCPtr<Text> source = new Text(quor::variableAccessor(general));
    RCPtr<Text> otherSource = new Text(quor::variableAccessor(other));
    RCPtr<Text> property = new Text(quor::variableAccessor(own), {"name", "Name"});
    std::vector<String> told;

    void SetUp() override {
        property->valueChanged.connect([this](const String& value) { told.push_back(value); });
    }
};

} // namespace

TEST_F(TPropertyTest, FollowsItsSourceUntilItHasAValueOfItsOwn) {
    EXPECT_FALSE(property->resetToInherited()) << "there is no source";
    property->attachSource(source.get());
    source->setOwnValue("new");
    EXPECT_EQ("new", property->effectiveValue());
    EXPECT_TRUE(property->isDefault());
    // A value of its own ends the inheritance, so "newer" isn't told until the reset below.
    property->setOwnValue("mine");
    EXPECT_FALSE(property->isInherited());
    source->setOwnValue("newer");
    EXPECT_TRUE(property->resetToInherited());
    property->setInherited(true);
    // Neither attaching the source nor inheriting a second time was told.
    EXPECT_EQ((std::vector<String>{"new", "mine", "newer"}), told);
    EXPECT_EQ("mine", own);
}

TEST_F(TPropertyTest, LeavesOneSourceForAnother) {
    property->attachSource(source.get());
    property->attachSource(otherSource.get());
    source->setOwnValue("unheard");
    otherSource->setOwnValue("heard");
    // The end of the source brings back the property's own value, but nothing is told about it.
    otherSource.reset();
    EXPECT_FALSE(property->isInherited());
    EXPECT_EQ("own", property->getStringValue());
    EXPECT_EQ(std::vector<String>{"heard"}, told);
}

TEST_F(TPropertyTest, MayDieWhileItTellsItsValue) {
    property->attachSource(source.get());
    int changes = 0;
    property->changed.connect([&] { ++changes; });
    // The handler destroys the property during its own signal. The changed signal would follow
    // valueChanged and must not be emitted any more.
    property->valueChanged.connect([this] { property.reset(); });
    source->setOwnValue("last");
    EXPECT_FALSE(property);
    EXPECT_EQ(0, changes);
}

TEST_F(TPropertyTest, InheritsWhatIsNotStored) {
    quor::ArchiveXml archive(quor::ArchiveMode::Load);
    archive.fromString("<with value=\"stored\"/><without/>");
    EXPECT_THROW(property->serialize(archive), std::runtime_error) << "it is stored with its row";
    property->attachSource(source.get());
    // The element without a value comes second, so it has to switch the property back to its
    // source while "stored" stays in the variable.
    for (const auto& [element, value] : {std::pair("with", "stored"), std::pair("without", "general")}) {
        const quor::ArchiveScope scope(element, archive);
        property->serialize(archive);
        EXPECT_EQ(value, property->effectiveValue());
    }
    EXPECT_EQ("stored", own);
}

TEST_F(TPropertyTest, WritesNothingOnceItHasExpired) {
    unsigned number = 7;
    const RCPtr<quor::TProperty<unsigned>> page =
        new quor::TProperty<unsigned>(quor::variableAccessor(number));
    page->setStringValue("12");
    page->expire();
    page->setOwnValue(13);
    EXPECT_EQ(12u, number);
    // An expired property no longer reads its variable either: it gives 0, not 12.
    EXPECT_EQ(0u, page->ownValue());
}
