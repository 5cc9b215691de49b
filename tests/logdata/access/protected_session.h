/*
 * Builds access lists in a setup session, for tests of the code that reads them. verifierBy
 * computes the password value that addAccessGroup stores with a group, and ProtectedSession joins
 * a session with the SetupAclInterface made from it. Adding a group changes just the store, so a
 * test calls access.load() afterwards.
 */
#pragma once

#include "logdata/access/setup_acl_interface.h"
#include "logdata/python_output.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace qtr {

/// Returns a group's VID_PASSWORD, as Python computes it.
inline std::string verifierBy(const std::string& salt, const std::string& password) {
    std::string verifier;
    // The value is "0$", the salt, "$" and the first 24 bytes of the digest as 32 base64
    // characters. Salt and password stand in a quoted Python string, so they must not hold a
    // single quote or a backslash, and the salt no space, because >> stops there.
    pythonOutput(
        "import hashlib, base64\n"
        "digest = hashlib.sha256('" +
        salt + ":" + password +
        "'.encode()).digest()\n"
        "print('0$" +
        salt + "$' + base64.b64encode(digest[:24]).decode())") >>
        verifier;
    return verifier;
}

struct AccessPermission {
    std::string right;
    // Without a value, the item gets no VID_ENABLED, which is a case apart from a stored false.
    std::optional<bool> isEnabled = true;
};

/// Adds a group to a log's access list. Adds the list if it is missing.
inline Velmora5::ItemHandle addAccessGroup(const Velmora5::Session& session, const std::string& name,
                                           const std::string& verifier,
                                           const std::vector<AccessPermission>& permissions) {
    const Velmora5::ItemHandle acl = Velmora5::firstOrAppend(session.root(), TID_ACL);
    const Velmora5::ItemHandle group = Velmora5::appendItem(acl, TID_GROUP);
    Velmora5::setUtf8(group, VID_NAME, name);
    if (!verifier.empty()) Velmora5::setUtf8(group, VID_PASSWORD, verifier);
    for (const AccessPermission& permission : permissions) {
        const Velmora5::ItemHandle item = Velmora5::appendItem(group, TID_PERMISSION);
        Velmora5::setUtf8(item, VID_NAME, permission.right);
        if (permission.isEnabled) Velmora5::setValueT<bool>(item, VID_ENABLED, *permission.isEnabled);
    }
    return group;
}

struct ProtectedSession {
    Velmora5::Session session;
    // Is made from session, so it must be declared after it.
    SetupAclInterface access{session};

    Velmora5::ItemHandle addGroup(const std::string& name, const std::string& verifier,
                                  const std::vector<AccessPermission>& permissions = {}) {
        return addAccessGroup(session, name, verifier, permissions);
    }
};

} // namespace qtr
