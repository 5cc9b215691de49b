/*
 * Reads the notes of a setup file straight from the first `TID_NOTES` item below the root, in a
 * session that lasts for one call; a file without that item gives empty notes.
 */
#include "exchange/setup_notes.h"

#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

quor::String readSetupNotes(const quor::String& path) {
    try {
        Velmora5::Session session;
        if (session.openFile(path) != 0) return {};
        const Velmora5::ItemHandle notes = Velmora5::getItemAt(session.root(), TID_NOTES, 0);
        return notes ? Velmora5::getString(notes, VID_LONG_VARSTR) : quor::String();
    } catch (const std::exception&) {
        return quor::translate("Error reading file");
    }
}
