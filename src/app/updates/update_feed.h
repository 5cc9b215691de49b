#pragma once

#include "framework/base/string.h"

namespace quor::http {
struct Error;
}

/// A build of the program that the maker offers.
struct AppUpdateItem {
    quor::String feedUrl = {};
    quor::String error = {}; ///< why the check or the download has failed; empty if it hasn't
    quor::String name = {};
    quor::String version = {};
    quor::String installer = {}; ///< the installer's address
    quor::String sha256 = {};    ///< the installer's digest, in hexadecimal digits
    quor::String filePath = {};  ///< where the installer is stored
    quor::String whatsNew = {};  ///< the release notes, in HTML
};

/// Returns the address of the feed that announces new builds. Empty if the program was built without an
/// update server.
quor::String updateFeedUrl();
/// Returns the test feed's address from an environment variable; empty if that isn't set.
quor::String updatesTestingUrl();
/// Returns the file with the keys by which the maker signs installers.
quor::String makerKeyRing();

/// Reads a feed. Throws a quor::Exception for any other text.
AppUpdateItem parseUpdateFeed(const quor::String& text);

/// Returns a text that tells why a request to the update server failed.
quor::String requestErrorText(const quor::http::Error& error);
