#include "framework/services/usage_identity.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/services/registry_key.h"
#include "framework/services/z85.h"

using quor::UsageIdentity;

TEST(Z85, GivesThePublishedText) {
    const uint8_t bytes[] = {0x86, 0x4F, 0xD2, 0x6F, 0xB5, 0x59, 0xF7, 0x5B};
    EXPECT_EQ("HelloWorld", quor::z85Encode(bytes));
    EXPECT_EQ("00000", quor::z85Encode(std::array<uint8_t, 4>{}));
    EXPECT_EQ("%nSc0", quor::z85Encode(std::array<uint8_t, 4>{0xFF, 0xFF, 0xFF, 0xFF}));
    EXPECT_THROW(quor::z85Encode(std::span(bytes).first(3)), quor::InternalException);
}

TEST(UsageIdentityTest, StaysWhileStartsAreCounted) {
    const UsageIdentity first = UsageIdentity::load();
    EXPECT_EQ(1u, first.runCount);
    EXPECT_EQ(20u, first.maker.text.size());
    EXPECT_NE(first.maker.uuid, first.product.uuid);
    EXPECT_EQ("", first.tag);

    const auto key = quor::RegistryKey::open("Software\\QUOR\\Varneth\\InstallIdentifier");
    key.setValue("tag", quor::String("team"));
    key.setValue("MetricsURL", quor::String("https://example.org"));
    const UsageIdentity second = UsageIdentity::load();
    EXPECT_EQ(2u, second.runCount);
    EXPECT_EQ(first.product.text, second.product.text);
    EXPECT_EQ("team", second.tag);

    key.setValue("run", quor::String("many"));
    const UsageIdentity third = UsageIdentity::load();
    EXPECT_EQ(0u, third.runCount);
    EXPECT_EQ("https://example.org", third.metricsUrl);
    EXPECT_EQ("many", key.queryValue("run").toString());
}
