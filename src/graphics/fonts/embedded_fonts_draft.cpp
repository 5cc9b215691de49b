/*
 * Holds a copy of a setup's font page in a store of its own, so that fonts can be added and
 * removed there without touching the setup. `apply` then compares the names on the page with
 * `appliedNames`, the state at the last synchronisation, and carries over only the differences.
 */
#include "graphics/fonts/embedded_fonts_draft.h"

#include "graphics/fonts/embedded_fonts.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

// `page` lies in `store`, so `store` has to be declared, and thus constructed, before it.
EmbeddedFontsDraft::EmbeddedFontsDraft(std::shared_ptr<Setup> editedSetup)
    : setup(std::move(editedSetup)), page(SetupItemAdaptor(store.root()).appendItem(TID_SCREEN_PAGES)) {
    page.insertValueT<uint16_t>(VID_IDNUM, PAGE_FONTS);
    if (!setup) return;
    for (const SetupItemAdaptor& font : embeddedFontItems(*setup))
        VM5_copyItem(font.storeItem(), page.storeItem());
    appliedNames = names();
}

std::vector<SetupItemAdaptor> EmbeddedFontsDraft::faces() const {
    std::vector<SetupItemAdaptor> faces;
    for (const SetupItemAdaptor font : page.childRange(TID_GAUGE))
        for (const SetupItemAdaptor face : font.childRange(TID_GROUP)) faces.push_back(face);
    return faces;
}

SetupItemAdaptor EmbeddedFontsDraft::embed(const quor::String& path) {
    return appendFontItem(page, path);
}

std::set<quor::String> EmbeddedFontsDraft::names() const {
    std::set<quor::String> names;
    for (const SetupItemAdaptor font : page.childRange(TID_GAUGE)) names.insert(font.getString(VID_FONT));
    return names;
}

void EmbeddedFontsDraft::apply() {
    if (!setup) return;
    const std::set<quor::String> wanted = names();
    // Erasing comes first. If a file was removed and added again under another name, `embedCopyOf`
    // would otherwise find its digest still in the setup and add nothing, and the erasure would
    // then remove the file altogether.
    for (const quor::String& name : appliedNames)
        if (!wanted.contains(name)) eraseFont(*setup, name);
    for (const SetupItemAdaptor font : page.childRange(TID_GAUGE))
        if (!appliedNames.contains(font.getString(VID_FONT))) embedCopyOf(*setup, font);
    // Makes this the new baseline, so a second `apply` without edits changes nothing.
    appliedNames = wanted;
}

const DisplayTypeInfo& EmbeddedFontsDraft::getDisplayType() const {
    return setup ? setup->getDisplayType() : displayTypeInfo(0);
}
