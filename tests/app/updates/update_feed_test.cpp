/*
 * Checks that the feed parser reads the first build of an answer and throws for texts that name no
 * usable version, such as a login page.
 */
#include "app/updates/update_feed.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"

TEST(UpdateFeeds, TellOfTheFirstBuild) {
    // The higher version 3.0 comes second and has to be ignored. The entity in `whats_new` stays
    // escaped, as the notes are markup.
    const auto item = parseUpdateFeed(R"(<?xml version="1.0"?><!-- July -->
        <update name="Varneth" version="2.5.0.120" installer="https://example.com/v.run" sha256="AB" size="1">
          <whats_new><p>Faster &amp; safer</p><ul><li>One</li></ul></whats_new></update>
        <update version="3.0"/>)");
    EXPECT_EQ(item.name, "Varneth");
    EXPECT_EQ(item.version, "2.5.0.120");
    EXPECT_EQ(item.installer, "https://example.com/v.run");
    EXPECT_EQ(item.sha256, "AB");
    EXPECT_EQ(item.whatsNew, "<p>Faster &amp; safer</p><ul><li>One</li></ul>");
    // Without `whats_new`, the content of `update` itself gives the notes.
    EXPECT_EQ(parseUpdateFeed("<update version='2'><p>All new</p></update>").whatsNew, "<p>All new</p>");
}

TEST(UpdateFeeds, AreNoOtherPages) {
    for (const char* text : {"", "<html><body>Log in to the circuit's network</body></html>", "<update/>",
                             "<update version=\"latest\"/>", "{\"version\": \"2.5\"}"})
        EXPECT_THROW(parseUpdateFeed(text), quor::Exception) << text;
}
