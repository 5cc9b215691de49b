/*
 * Checks what exceptions write to the log and how system error codes become text. LogLines catches
 * the log lines, so the first test can count them.
 */
#include "framework/base/exception.h"

#include <cerrno>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/log_lines.h"

using quor::String;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

TEST(Exception, IsLoggedWhenMadeAndNotWhenCopied) {
    LogLines log;
    try {
        throw quor::InternalException("Disk full: °C");
    } catch (const quor::Exception& caught) {
        quor::Exception exception = caught;
        EXPECT_STREQ(exception.what(), "Disk full: °C");
        // Appending logs the whole new message once more, which makes two lines in all, as the
        // copy adds none. what() keeps the text from the construction, so message() is the one to
        // read after a change.
        exception.appendMessage("!");
        EXPECT_EQ(exception.message(), "Disk full: °C!");
        EXPECT_STREQ(exception.what(), "Disk full: °C");
    }
    EXPECT_THAT(log.lines, ElementsAre(EndsWith("> ~ <Error> :quor::Exception: Disk full: °C"),
                                       EndsWith("> ~ <Error> :quor::Exception: Disk full: °C!")));
}

TEST(Exception, TellsWhatTheSystemSays) {
    const quor::SystemException exception("Failed to open file 'x'", ENOENT);
    EXPECT_EQ(exception.code(), ENOENT);
    EXPECT_EQ(exception.message(), "Failed to open file 'x'\r\n\r\n" + quor::systemErrorText(ENOENT));
    EXPECT_FALSE(quor::systemErrorText(ENOENT).isEmpty());

    EXPECT_EQ(quor::systemErrorText(99999), "System Error: 99999");
    EXPECT_EQ(quor::systemErrorText(-1), "System Error: -1");
    // Codes from firstHttpError upwards have texts of their own; 12500 has none and falls back to
    // its number.
    EXPECT_THAT(quor::systemErrorText(quor::firstHttpError + 6).toUtf8(), HasSubstr("resolve host"));
    EXPECT_EQ(quor::systemErrorText(12500), "HTTP Error: 12500");
}
