/*
 * Tests how a definition finds items by name and address, what a copy takes along, and which
 * calibration it refers to. Lookups are repeated after renaming, moving and deleting items, so
 * that an index kept from an earlier state would be noticed.
 */
#include "ecu/model/qin.h"

#include <gtest/gtest.h>

#include "ecu/model/test_definition.h"

using namespace quorcom;

namespace {

class Definitions : public testing::Test, protected TestDefinition {};

// Holds if at least one way to reach an item allows changing it. Negated for `const Qin`, it
// therefore proves that all the listed ways are closed there. For `Qin` it proves just that one is
// open.
template <class Definition>
concept LetsItemsBeChanged =
    requires(Definition& qin) { qin.template at<Option>(0)->setName(""); } ||
    requires(Definition& qin) { qin.template find<Option>("")->setName(""); } ||
    requires(Definition& qin) { qin.template items<Option>().front().setName(""); } ||
    requires(Definition& qin) { (*qin.objects())->setName(""); } ||
    requires(Definition& qin) { qin.objectsAt({}).front()->setName(""); } ||
    requires(Definition& qin) { qin.regionFor({})->setName(""); } ||
    requires(Definition& qin) { qin.template at<Option>(0)->definition()->addDataStream(); };
static_assert(LetsItemsBeChanged<Qin> && !LetsItemsBeChanged<const Qin>);

} // namespace

TEST_F(Definitions, FindItemsByTheirPresentNames) {
    Option &first = qin.add<Option>("Boost"), &second = qin.add<Option>("boost");
    // Both names match when case is ignored, and the later item is returned.
    EXPECT_EQ(qin.find<Option>("Boost"), &second);
    EXPECT_EQ(qin.find<Option>("Boost", {.caseSensitive = true}), &first);
    second.setName("Load");
    second.setOldNames({"Boost", "MAP"});
    // "Boost" is by now an old name of the second item, but the present name of the first goes
    // before it.
    EXPECT_EQ(qin.find<Option>("boost"), &first);
    EXPECT_EQ(qin.find<Option>("map"), &second);
    EXPECT_EQ(qin.find<Option>("map", {.includeOldNames = false}), nullptr);
    EXPECT_EQ(qin.findObject(ItemKind(40), "Load"), nullptr);
    EXPECT_EQ(qin.at<Option>(-1), nullptr);
    qin.deleteItems(ItemKind::Option);
    EXPECT_EQ(qin.find<Option>("Load"), nullptr);
}

TEST_F(Definitions, FindObjectsByTheirPresentAddresses) {
    using Found = std::vector<const EcuObject*>;
    Option &first = qin.add<Option>("", DataRef{0x10, 4}), &second = qin.add<Option>("", DataRef{0x12, 4});
    qin.add<Option>("", DataRef{0x12, 4, 1});
    qin.add<Option>();
    // The items cover 0x10 to 0x13 and 0x12 to 0x15. The one that differs in the third number of
    // its reference and the one without an address are not found.
    EXPECT_EQ(qin.objectsAt({0x0F, 9}), (Found{&first, &second}));
    EXPECT_EQ(qin.objectsAt({0x14, 1}), Found{&second});
    EXPECT_EQ(qin.objectsAt({0x16, 1}), Found{});
    EXPECT_EQ(qin.objectsAt({}), Found{});
    first.setDataRef({0x16, 1});
    EXPECT_EQ(qin.objectsAt({0x16, 1}), Found{&first});
    qin.deleteItems(ItemKind::Option);
    EXPECT_EQ(qin.objectsAt({0x16, 1}), Found{});

    // The first range ends at 0x100F, so 0x1010 is outside. An entry with `noAddress` must not
    // make that value count as an address.
    qin.unsecurePages = {{0x1000, 0x10}, {0x2000, 0x10, 1}, {DataRef::noAddress, 1}};
    EXPECT_TRUE(qin.isAddressUnsecured(0x100F));
    for (const uint32_t address : {0x1010U, 0x2000U, DataRef::noAddress})
        EXPECT_FALSE(qin.isAddressUnsecured(address));
}

TEST_F(Definitions, AreCopiedWithItemsOfTheirOwn) {
    qin.name = "ABCDEFGHIJ";
    qin.version = "1.2";
    qin.padNameAndVersion();
    Option& option = addOption(TaggedNumber::UInt8);
    UserScalar& scalar = addUserScalar("First", 2);
    scalar.setReference(addUserScalar("Second", 3).index());
    option.setUserScalarIndex(scalar.index());
    EXPECT_EQ(option.toPhysical(1, {}, nullptr), 6);

    Qin copy(qin);
    // Deleted before the copy is asked, so its result 1 * 2 * 3 = 6 can come only from scalars of
    // its own.
    qin.deleteItems(ItemKind::UserScalar);
    // The name is cut to 8 characters, and the version filled up to 5.
    EXPECT_EQ(copy.name + copy.version, "ABCDEFGH1.2  ");
    EXPECT_EQ(copy.calibration(), nullptr);
    EXPECT_EQ(copy.at<Option>(0)->definition(), &copy);
    EXPECT_EQ(copy.at<Option>(0)->toPhysical(1, {}, nullptr), 6);
}

TEST_F(Definitions, ForgetOnlyTheirOwnCalibrationWhenItGoes) {
    {
        const MemoryCalibration copy(calibration);
    }
    EXPECT_EQ(qin.calibration(), &calibration);
    std::optional<MemoryCalibration> other(std::in_place, qin);
    qin.setCalibration(&*other);
    qin.setCalibration(&calibration);
    // Destroys a calibration that was set earlier but is not the present one, which must stay in
    // place.
    other.emplace(qin);
    EXPECT_EQ(qin.calibration(), &calibration);
    qin.setCalibration(&*other);
    other.reset();
    EXPECT_EQ(qin.calibration(), nullptr);
}
