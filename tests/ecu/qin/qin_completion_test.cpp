#include "ecu/qin/qin_completion.h"

#include <gmock/gmock.h>

#include "ecu/model/log_map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/region.h"
#include "ecu/model/test_definition.h"
#include "ecu/qin/definition_file_kind.h"
#include "ecu/qin/definition_provider.h"

using namespace quorcom;
using testing::ElementsAre;
using testing::Pair;

TEST(QinCompletion, BuildsTheIdentityFromItsList) {
    Qin qin;
    qin.name = "ECU";
    qin.version = "1.0";
    qin.setNamedValue("IDENTITY", R"({"DefinitionType":"own","Name":"other"})");
    finishLoad(qin);
    EXPECT_EQ(qin.namedValue("IDENTITY"), R"({"DefinitionType":"own","Name":"ECU","Version":"1.0"})");
    EXPECT_EQ(qin.versionExtension(), ".1.0");
    qin.setNamedValue("IDENTITY", "{\"EPK\":\"lost\", no JSON");
    const EcuIdentity before = qin.identity;
    finishLoad(qin);
    EXPECT_EQ(qin.identity, before);
    EXPECT_EQ(qin.namedLists.size(), 1U);
}

TEST(QinCompletion, CustomersDefinitionsAreRestricted) {
    for (const auto& [list, isRestricted] : {std::pair<quor::StringList, bool>{{"CUSTOMER_QIN"}, true},
                                             {{"CUSTOMER_QIN", "false"}, false},
                                             {{"CUSTOMER_QIN", "maybe"}, true},
                                             {{"customer_qin"}, false}}) {
        Qin qin;
        qin.namedLists = {list};
        finishLoad(qin);
        EXPECT_EQ(qin.identity.has("RestrictedAccess"), isRestricted) << list.back();
    }
}

TEST(QinCompletion, MarksOptionsAndPairsConstants) {
    Qin qin;
    Option &naming = qin.add<Option>("log code"), &other = qin.add<Option>("Other");
    other.setDynamicNameOption(naming.index());
    qin.add<Parameter>().setDynamicNameOption(7);
    qin.namedLists = {{"SYSTEM_CONSTANTS", "A", "1", "B", "2", "A", "3", "C"}};
    finishLoad(qin);
    EXPECT_TRUE(naming.usedAsEnabler);
    EXPECT_FALSE(other.usedAsEnabler || qin.logCodeFlag);
    EXPECT_THAT(qin.systemConstantPairs(), ElementsAre(Pair("A", "3"), Pair("B", "2")));
    other.setName("log code 1");
    finishLoad(qin);
    EXPECT_TRUE(qin.logCodeFlag);
}

TEST(QinCompletion, BuiltInTargetsOnlyGainWhatIsMissing) {
    Qin qin;
    qin.name = "ZRN94";
    qin.padNameAndVersion();
    Parameter &oxygen = qin.add<Parameter>("Analog 03"), &spare = qin.add<Parameter>("Analog 16");
    oxygen.setAttribute("pullup", "1");
    LogMap& lambda = qin.add<LogMap>("Lambda");
    lambda.setAttribute("target_map", "Mine");
    Option &air = qin.add<Option>("AIT source", DataRef{0, 2}),
           &coolant = qin.add<Option>("Coolant source", DataRef{2, 2}),
           &pressure = qin.add<Option>("MAP source", DataRef{4, 2}),
           &second = qin.add<Option>("MAP2 source", DataRef{6, 1});
    coolant.setStorage({.dataRef = {2, 2}, .endianMode = quor::ByteOrder::Little});
    pressure.setComCode(true);
    second.defaultValues = {9};
    second.setAttribute("a2d_in", "0");

    Qin fromA2l(qin), unknown(qin);
    fromA2l.fromA2l = true;
    unknown.name = "zrn94";
    for (Qin* const each : {&qin, &fromA2l, &unknown}) finishLoad(*each);
    EXPECT_THAT(oxygen.attributes(), ElementsAre(Pair("input_name", "Oxygen 2"), Pair("pullup", "1")));
    EXPECT_THAT(spare.attributes(), ElementsAre(Pair("pullup", "4700")));
    EXPECT_EQ(lambda.attribute("target_map"), "Lambda Target");
    EXPECT_THAT(air.defaultValues, ElementsAre(0, 8));
    EXPECT_THAT(coolant.defaultValues, ElementsAre(11, 0));
    EXPECT_THAT(second.defaultValues, ElementsAre(9));
    EXPECT_EQ(air.attribute("a2d_in") + second.attribute("a2d_in"), "10");
    EXPECT_TRUE(pressure.defaultValues.empty() && pressure.attributes().empty());
    EXPECT_TRUE(fromA2l.analogInput(16)->attributes().empty() &&
                unknown.analogInput(16)->attributes().empty());
}

TEST(QinCompletion, RegionsHoldOnlyAddressesOfTheirExtension) {
    Qin qin;
    qin.add<Region>().set(16, {0x100, 1, 0}, {}, "Plain", 0);
    qin.add<Region>().set(16, {0x100, 1, 2}, {}, "Running", 5);
    EXPECT_EQ(qin.regionFor({0x10F, 1, 2}), qin.at<Region>(1));
    EXPECT_EQ(qin.regionFor({0x100, 1, 1}), nullptr);
    EXPECT_FALSE(qin.isVolatile({0x100}));
    EXPECT_TRUE(qin.isVolatile({0x100, 1, 2}) && qin.isVolatile({0x110}));
}

TEST(QinCompletion, DefinitionsAreFoundByTheProviderAndKnownByTheirNames) {
    EXPECT_FALSE(definitionForIdentity({}));
    setDefinitionProvider([](const EcuIdentity& identity) { return identity.empty() ? nullptr : new Qin; });
    EXPECT_TRUE(definitionForIdentity(EcuIdentity::ofQin("A", "1")));
    setDefinitionProvider({});
    EXPECT_TRUE(isEcuDefinitionFile("MAP.ZRNECUDEF") && isA2lFile("engine.A2L"));
    EXPECT_FALSE(isEcuDefinitionFile("engine.a2l.bak") || isA2lFile("engine.a2l.bak"));
}
