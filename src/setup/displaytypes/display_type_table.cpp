/*
 * Links the ids, names and file extensions of display types by searching one constant table. Each
 * search runs through `findEntry`, which gives a pointer into that table or null, so results stay
 * valid for the whole run and nobody has to free them. `displayTypeOfFile` goes from a path to its
 * extension, then to an entry and its id, while `setupExtension` and `packageExtension` go from an
 * id to an extension. The types offered for new setups are a separate list of ids with an order of
 * its own.
 */
#include "setup/displaytypes/display_type_table.h"

#include <algorithm>

#include "framework/base/text_range.h"
#include "setup/store/ids.h"
#include "widgets/windows/app.h"

namespace {

// The first match wins, so the order counts for DISPLAY_KLX_JW7, which is listed twice: a search
// by id gives "KLX JW7" and "klxjw7", while "OSTREL" and "ux5cf" still lead to the same id.
constexpr DisplayTypeTableEntry table[] = {
    {DISPLAY_JW24, "JW24", "jw24", ""},          {DISPLAY_JW25, "JW25", "jw25", ""},
    {DISPLAY_MVK4, "MVK4", "mvk4", ""},          {DISPLAY_JW32, "JW32", "jw32", ""},
    {DISPLAY_JW34, "JW34", "jw34", ""},          {DISPLAY_JW35, "JW35", "jw35", ""},
    {DISPLAY_WZN8, "WZN8", "wzn8", ""},          {DISPLAY_WZN8E, "WZN8E", "wzn8e", ""},
    {DISPLAY_WZN_700, "WZN700", "wzn700", ""},   {DISPLAY_WZN_700GT, "WZN700GT", "wzn700GT", ""},
    {DISPLAY_WZN_510, "WZN510", "wzn510", ""},   {DISPLAY_FZ10, "FZ10", "fz10", ""},
    {DISPLAY_JW23, "JW23", "jw23", ""},          {DISPLAY_MVK35, "MVK35", "mvk35", ""},
    {DISPLAY_MVK35_L, "MVK35_L", "MVK35_L", ""}, {DISPLAY_JW6, "JW6", "jw6", "jw6-43"},
    {DISPLAY_QHW_43, "QHW-43", "qhw43", ""},     {DISPLAY_HFRW_43, "HFRW-43", "hfrw43", ""},
    {DISPLAY_OVX_L, "OVX-L", "ovx-l", ""},       {DISPLAY_OVX_P, "OVX-P", "ovx-p", ""},
    {DISPLAY_HVX1, "HVX1", "hvx1", ""},          {DISPLAY_HVX2, "HVX2", "hvx2", ""},
    {DISPLAY_HKVX1, "HKVX1", "hkvx1", ""},       {DISPLAY_HKVX4, "HKVX4", "hkvx4", ""},
    {DISPLAY_KLX_JW7, "KLX JW7", "klxjw7", ""},  {DISPLAY_KLX_JW7, "OSTREL", "ux5cf", ""},
};

// The first ten entries, up to DISPLAY_OVX_P, are the ones offered while screenshots are taken. An
// entry inserted among them pushes another one out of that selection.
constexpr uint16_t selectable[] = {
    DISPLAY_JW34,   DISPLAY_MVK4,    DISPLAY_JW32,  DISPLAY_MVK35,   DISPLAY_MVK35_L,   DISPLAY_JW6,
    DISPLAY_QHW_43, DISPLAY_HFRW_43, DISPLAY_OVX_L, DISPLAY_OVX_P,   DISPLAY_HVX1,      DISPLAY_HVX2,
    DISPLAY_HKVX1,  DISPLAY_HKVX4,   DISPLAY_WZN8E, DISPLAY_WZN_700, DISPLAY_WZN_700GT, DISPLAY_WZN_510,
};

template <typename Condition>
const DisplayTypeTableEntry* findEntry(Condition condition) {
    const auto found = std::ranges::find_if(table, condition);
    return found == std::end(table) ? nullptr : found;
}

// An id without an entry gives the bare base, such as "qvn", with no dot in front.
quor::String extensionWithBase(uint16_t id, const char* base) {
    const DisplayTypeTableEntry* const entry = findDisplayTypeById(id);
    if (!entry) return base;
    return quor::String(entry->extension) + "." + base;
}

// Looks only at what follows the last slash, so the dot in "v1.2/monza" doesn't count and the
// result is empty.
quor::String lastExtension(const quor::String& path) {
    const quor::String name = path.AfterLast('/');
    return name.Contains('.') ? quor::String(name.AfterLast('.')) : quor::String();
}

// Returns "jw24" for "monza.jw24.qvn" and for "monza.jw24".
quor::String displayTypeExtension(const quor::String& path) {
    // "monza.qvn" has no second extension, so the loop goes on and the last line returns "qvn". No
    // entry has that extension, which makes the type DISPLAY_UNKNOWN.
    for (const char* const base : {".hvx", ".qvn"}) {
        wxString withoutBase;
        if (!path.EndsWith(quor::String(base), &withoutBase)) continue;
        const quor::String extension = lastExtension(withoutBase);
        if (!extension.isEmpty()) return extension;
    }
    return lastExtension(path);
}

} // namespace

std::span<const DisplayTypeTableEntry> displayTypeTable() {
    return table;
}

const DisplayTypeTableEntry* findDisplayTypeById(uint16_t id) {
    return findEntry([id](const DisplayTypeTableEntry& entry) { return entry.id == id; });
}

const DisplayTypeTableEntry* findDisplayTypeByName(const quor::String& name) {
    // Both sides are converted to lower case because the table itself contains capitals.
    const std::string wanted = quor::String::fromTrimmed(name).lower().toUtf8();
    return findEntry([&](const DisplayTypeTableEntry& entry) { return quor::lower(entry.name) == wanted; });
}

const DisplayTypeTableEntry* findDisplayTypeByExtension(const quor::String& extension) {
    // Without this check, an empty extension would equal the empty alternate extension of the
    // first entry and be taken for DISPLAY_JW24.
    if (extension.isEmpty()) return nullptr;
    const std::string wanted = extension.lower().toUtf8();
    return findEntry([&](const DisplayTypeTableEntry& entry) {
        return quor::lower(entry.extension) == wanted || quor::lower(entry.alternateExtension) == wanted;
    });
}

bool isHvxDisplayType(uint16_t id) {
    return id == DISPLAY_HVX1 || id == DISPLAY_HVX2 || id == DISPLAY_HKVX1 || id == DISPLAY_HKVX4;
}

quor::String setupExtension(uint16_t id) {
    return extensionWithBase(id, isHvxDisplayType(id) ? "hvx" : "qvn");
}

quor::String packageExtension(uint16_t id) {
    return extensionWithBase(id, "qvnp");
}

uint16_t displayTypeOfFile(const quor::String& path) {
    const DisplayTypeTableEntry* const entry = findDisplayTypeByExtension(displayTypeExtension(path));
    return entry ? entry->id : DISPLAY_UNKNOWN;
}

std::span<const uint16_t> selectableDisplayTypes() {
    constexpr size_t countInManual = 10;
    // `first` requires that the list has at least `countInManual` entries.
    return qwx::App::isTakingScreenshots() ? std::span(selectable).first(countInManual) : selectable;
}
