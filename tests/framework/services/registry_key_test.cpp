#include "framework/services/registry_key.h"

#include <cerrno>

#include <gtest/gtest.h>

using namespace quor;

TEST(RegistryKeys, PathsAreWrittenInOneWay) {
    EXPECT_EQ(RegistryKey::normalizePath(" /Software//Classes/Applications/"),
              "Software\\Classes\\Applications");
    EXPECT_EQ(RegistryKey::normalizePath("\\\\\\"), "");
    EXPECT_EQ(RegistryKey::normalizePath("a b "), "a b ");
    EXPECT_EQ(RegistryKey::joinPath("", "x//y"), "x//y");
    EXPECT_EQ(RegistryKey::installIdentifierPath("Software\\QUOR"), "Software\\QUOR\\InstallIdentifier");
}

TEST(RegistryKeys, FailuresNameTheValue) {
    try {
        RegistryKey::create("Software\\Failures").queryValue("uuid");
        FAIL();
    } catch (const RegistryException& error) {
        EXPECT_EQ(error.code(), ENOENT);
        EXPECT_TRUE(error.message().StartsWith(L"Failed to query value: Software\\Failures\\uuid"));
    }
    EXPECT_THROW(RegistryKey::open("Software\\Missing"), RegistryException);
    EXPECT_THROW(RegistryValue(5u).toString(), RegistryException);
}

TEST(RegistryKeys, IdentifiersStayUntilTheyAreSpoilt) {
    const RegistryKey key = RegistryKey::create("Software\\Identifiers");
    const Uuid first = key.getOrCreateGuid("uuid");
    EXPECT_EQ(key.getOrCreateGuid("uuid"), first);
    key.setValue("uuid", String("no identifier"));
    const Uuid second = key.getOrCreateGuid("uuid");
    EXPECT_FALSE(second.isNil());
    EXPECT_EQ(key.getOrCreateGuid("uuid"), second);
}

TEST(RegistryKeys, TheLastVersionIsRemembered) {
    EXPECT_EQ(lastRunVersion(), "");
    setLastRunVersion("2.4.13");
    EXPECT_EQ(lastRunVersion(), "2.4.13");
}
