#include "setup/model/unique_name.h"

#include "setup/model/setup.h"
#include "setup/store/ids.h"

namespace {

constexpr size_t longestName = 253; // in bytes

/// Cuts a text at the first NUL, where the stored value ends.
quor::String upToNul(const quor::String& text) {
    return quor::String(text.view().substr(0, text.view().find(L'\0')));
}

/// Returns the prefix, the number and the suffix. Shortens the prefix if the name is too long to be stored.
quor::String numberedName(const NamePattern& pattern, uint32_t number) {
    const quor::String ending = quor::toString(number) + pattern.suffix;
    quor::String name = pattern.prefix;
    while (!name.empty() && (name + ending).toUtf8().size() > longestName) name.RemoveLast();
    return name + ending;
}

} // namespace

quor::String makeUniqueName(const NamePattern& pattern,
                            const std::function<bool(const quor::String&)>& isTaken) {
    const NamePattern stored = {upToNul(pattern.prefix), upToNul(pattern.suffix), upToNul(pattern.baseName)};
    quor::String name = stored.baseName;
    for (uint32_t number = 1; name.empty() || isTaken(name); ++number) name = numberedName(stored, number);
    return name;
}

quor::String makeUniqueName(const Setup& setup, uint16_t tid, const NamePattern& pattern) {
    return makeUniqueName(pattern, [&](const quor::String& name) {
        return isNameTaken(setup, tid, name) || (name != pattern.baseName && isNameAwaited(setup, name));
    });
}

std::string storedName(const quor::String& name) {
    std::string text = name.toUtf8();
    if (text.size() <= longestName) return text;
    size_t end = longestName;
    while ((text[end] & 0xC0) == 0x80) --end; // doesn't cut within a character
    text.resize(end);
    return text;
}

bool isNameTaken(const Setup& setup, uint16_t tid, const quor::String& name) {
    const Velmora5::Session session = setup.getSession();
    return VM5_containsUtf8ForTidAndVid(session.handle(), tid, VID_NAME, storedName(name).c_str());
}

bool isNameAwaited(const Setup& setup, const quor::String& name) {
    return isNameTaken(setup, TID_REFERENCE, name);
}
