#include "app/updates/update_feed.h"

#include <cstdlib>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/serial/xml/dom.h"
#include "framework/services/file_version.h"
#include "framework/services/http_request.h"

using quor::String;
using quor::translate;

String updateFeedUrl() {
    const String server = VARNETH_UPDATE_SERVER;
    if (server.empty()) return {};
    const bool isBeta = quor::appSettings().getValue("update_use_beta_channel", false).toBool();
    return server + (isBeta ? "/check/beta/qvn.xml" : "/check/qvn.xml");
}

String updatesTestingUrl() {
    const char* const url = std::getenv("QVN_UPDATES_TESTING_URL");
    return url ? url : "";
}

String makerKeyRing() {
    return VARNETH_MAKER_KEYS;
}

AppUpdateItem parseUpdateFeed(const String& text) {
    quor::Dom document;
    document.parse(text.toUtf8()); // tolerates mistakes in the release notes
    AppUpdateItem item;
    if (const quor::DomElement* const update = document.root().findElement("update")) {
        const auto read = [update](const char* name) {
            return String(std::string(update->attribute(name).value_or("")));
        };
        item.name = read("name");
        item.version = read("version");
        item.installer = read("installer");
        item.sha256 = read("sha256");
        const quor::DomElement* const notes = update->findElement("whats_new");
        item.whatsNew = quor::Dom::childrenToString(notes ? *notes : *update);
    }
    if (quor::parseVersion(item.version) == quor::FileVersion())
        throw quor::Exception(translate("The update server's answer names no version."));
    return item;
}

String requestErrorText(const quor::http::Error& error) {
    if (error.httpStatus != 0) return translate("Request error: HTTP Status %0").arg(error.httpStatus);
    return translate("Request error: %0").arg(quor::systemErrorText(error.code));
}
