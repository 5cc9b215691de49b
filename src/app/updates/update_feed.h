#pragma once

#include "framework/base/string.h"

namespace quor::http {
struct Error;
}

/// A build of the program that the maker offers.
struct AppUpdateItem {
    quor::String feedUrl = {};
    quor::String error = {}; ///< why there is no such build, or no installer of it; empty when all is well
    quor::String name = {};
    quor::String version = {};
    quor::String installer = {}; ///< its address
    quor::String sha256 = {};    ///< the installer's digest, in hexadecimal digits
    quor::String filePath = {};  ///< where the installer is stored
    quor::String whatsNew = {};  ///< the release notes, in HTML
};

/// Where the maker announces new builds, on the channel that the user has chosen. Empty when the program was
/// built without an update server.
quor::String updateFeedUrl();
/// A feed that is being tried out, named by the environment; empty as a rule.
quor::String updatesTestingUrl();
/// The file with the keys by which the maker signs installers.
quor::String makerKeyRing();

/// Reads what the maker announces. Throws a quor::Exception for any other text, such as the login page of a
/// hotel.
AppUpdateItem parseUpdateFeed(const quor::String& text);

/// Why a request to the update server failed.
quor::String requestErrorText(const quor::http::Error& error);
