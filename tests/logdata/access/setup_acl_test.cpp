/*
 * Checks how an access list turns passwords into grants, and grants into rights. The tests write
 * groups to a session, load the list and ask hasRight with a grant or without one; in the second
 * case the Everyone group and the grants in SetupAclGrantCache count. Changes made directly in the
 * store are followed by another load(), while edits through the groups model reach the store at
 * once.
 */
#include "logdata/access/setup_acl.h"

#include <gmock/gmock.h>

#include "logdata/access/protected_session.h"

using testing::ElementsAre;

namespace qtr {

namespace {

constexpr std::string_view viewLog = SetupAclInterface::viewLog,
                           extractSetup = SetupAclInterface::extractSetup;

std::vector<std::string> groupNames(const SetupAclInterface& access) {
    std::vector<std::string> names;
    for (const SetupAclGroup& group : access.acl()->groups().rows()) names.push_back(group.name().toUtf8());
    return names;
}

} // namespace

TEST(SetupAcls, OpenForPasswordsOfAnotherProgramsVerifiers) {
    // The password holds "$" and ":", which also separate the parts of a verifier and of the
    // hashed text, and a letter beyond ASCII.
    const std::string verifier = verifierBy("s.7/Q", "Öl 7$:");
    ProtectedSession log;
    const auto group = log.addGroup("Engineers", verifier, {{"view_log"}});
    ASSERT_TRUE(log.access.load());

    const SetupAclGrant grant = log.access.createGrant("Öl 7$:");
    EXPECT_EQ(grant.nonce.size(), 16u);
    EXPECT_EQ(grant.group, "Engineers");
    EXPECT_TRUE(log.access.hasRight(viewLog, grant));
    EXPECT_FALSE(log.access.hasRight(extractSetup, grant));
    EXPECT_FALSE(log.access.isAdministrator(grant));
    // The last one is the whole hashed text, salt included, which must not pass as a password.
    for (const char* wrong : {"", "Öl 7$", "öl 7$:", "Öl 7$: ", "s.7/Q:Öl 7$:"})
        EXPECT_EQ(log.access.createGrant(wrong), SetupAclGrant()) << wrong;

    // Skips "0$", the five characters of the salt and "$", 2 + 5 + 1 = 8, which leaves the base64
    // digest. emptySalted has a matching digest, but an empty salt is refused.
    const std::string hash = verifier.substr(8), emptySalted = verifierBy("", "Öl 7$:");
    for (const std::string& broken : {std::string(), "1" + verifier.substr(1), verifier + "$", "$" + verifier,
                                      "0$" + hash, emptySalted, std::string("0$$"), std::string("0")}) {
        Velmora5::setUtf8(group, VID_PASSWORD, broken);
        log.access.load();
        EXPECT_EQ(log.access.createGrant("Öl 7$:"), SetupAclGrant()) << broken;
        // A grant made earlier loses its right too, once the group's verifier has changed.
        EXPECT_FALSE(log.access.hasRight(viewLog, grant)) << broken;
    }
}

TEST(SetupAcls, GrantWhatTheirGroupsAllow) {
    const std::string verifier = verifierBy("salt", "lap");
    ProtectedSession log;
    EXPECT_TRUE(log.access.load());
    EXPECT_TRUE(log.access.hasRight(viewLog) && log.access.isAdministrator());

    // Callers without a grant get the rights of this group, whose name matches regardless of case.
    // The first of the two view_log entries counts: it has no VID_ENABLED, so the right is missing
    // despite the second.
    log.addGroup("EVERYONE", "", {{"extract_setup"}, {"view_log", std::nullopt}, {"view_log"}});
    const auto drivers = log.addGroup("Drivers", verifier, {{"view_log"}});
    log.addGroup("administrator", verifierBy("salt", "boss"));
    log.addGroup("Also lap", verifier);
    // Disabling a group does not take its rights away, as the grant for "lap" shows below.
    Velmora5::setValueT<bool>(drivers, VID_ENABLED, false);
    ASSERT_TRUE(log.access.load());
    EXPECT_THAT(groupNames(log.access), ElementsAre("EVERYONE", "Drivers", "administrator", "Also lap"));

    EXPECT_TRUE(log.access.hasRight(extractSetup));
    EXPECT_FALSE(log.access.hasRight(viewLog));
    EXPECT_FALSE(log.access.isAdministrator());
    EXPECT_TRUE(log.access.hasRight(viewLog, log.access.createGrant("lap")));
    EXPECT_TRUE(log.access.hasRight("any other", log.access.createGrant("boss")));

    // A list with this minimum version is not loaded, and then the rights tested here are gone,
    // and even the administrator's password gives no grant.
    Velmora5::setValueT<uint16_t>(Velmora5::getItemAt(log.session.root(), TID_ACL, 0), VID_MIN_API_VERSION,
                                  1);
    EXPECT_FALSE(log.access.load());
    EXPECT_EQ(log.access.createGrant("boss"), SetupAclGrant());
    EXPECT_FALSE(log.access.hasRight(extractSetup) || log.access.hasRight(viewLog));
}

TEST(SetupAcls, AcceptGrantsOfOtherFilesWithTheSamePassword) {
    const std::string verifier = verifierBy("x", "quali");
    ProtectedSession first, second;
    first.addGroup("Guests", verifier);
    const auto group = second.addGroup("Crew", verifier, {{"view_log"}});
    first.access.load();
    second.access.load();
    const SetupAclGrant grant = first.access.createGrant("quali");
    EXPECT_FALSE(second.access.hasRight(viewLog));

    auto& cache = SetupAclGrantCache::instance();
    const size_t before = cache.grants().size();
    for (const SetupAclGrant& added : {grant, grant, SetupAclGrant()}) cache.add(added);
    EXPECT_EQ(cache.grants().size(), before + 1);
    EXPECT_FALSE(first.access.hasRight(viewLog));
    EXPECT_TRUE(second.access.hasRight(viewLog));

    // The grant names Guests and yet works for Crew, which has the same verifier. The name is
    // still part of what is verified, so changing it spoils the grant.
    SetupAclGrant forged = grant;
    forged.group = "Administrator";
    EXPECT_FALSE(second.access.hasRight(viewLog, forged));
    Velmora5::setUtf8(group, VID_PASSWORD, verifierBy("y", "quali"));
    second.access.load();
    EXPECT_FALSE(second.access.hasRight(viewLog));
}

TEST(SetupAcls, KeepTheBuiltInGroupsApart) {
    ProtectedSession log;
    const auto group = log.addGroup("Crew", verifierBy("x", "quali"), {{"view_log"}});
    log.access.load();
    SetupAcl::Groups& groups = log.access.acl()->groups();
    // Built-in groups that the list lacks are appended after its own.
    EXPECT_THAT(groupNames(log.access), ElementsAre("Crew", "Administrator", "Everyone"));

    using quor::ValueRole;
    const SetupAclGrant grant = log.access.createGrant("quali");
    EXPECT_TRUE(groups.setValue({0, 0}, ValueRole::Text, "Pit crew"));
    EXPECT_TRUE(groups.setValue({0, 0}, ValueRole::CheckState, false));
    EXPECT_EQ(Velmora5::getUtf8String(group, VID_NAME), "Pit crew");
    EXPECT_FALSE(groups.rowAt({0, 0}).isEnabled());
    EXPECT_TRUE(log.access.hasRight(viewLog, grant));
    for (const char* name : {"Administrator", "EVERYONE"})
        EXPECT_THROW(groups.setValue({0, 0}, ValueRole::Text, name), quor::Exception);
    // Rows 1 and 2 are the built-in groups. Editing them returns false, whereas giving row 0 a
    // reserved name throws.
    for (const int row : {1, 2}) {
        EXPECT_EQ(groups.getFlags({row, 0}), quor::ModelFlag::ReadOnlyCell);
        EXPECT_FALSE(groups.setValue({row, 0}, ValueRole::CheckState, false));
        EXPECT_FALSE(groups.setValue({row, 0}, ValueRole::Text, "Mine"));
    }
    EXPECT_THAT(groupNames(log.access), ElementsAre("Pit crew", "Administrator", "Everyone"));
}

} // namespace qtr
