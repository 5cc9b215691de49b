#include "setup/model/unique_name.h"

#include "setup/model/setup.h"

quor::String makeUniqueName(const Setup& setup, uint16_t tid, const NamePattern& pattern) {
    quor::String name = pattern.baseName;
    for (uint32_t number = 1; name.empty() || isNameTaken(setup, tid, name); ++number)
        name = pattern.prefix + quor::toString(number) + pattern.suffix;
    return name;
}

bool isNameTaken(const Setup& setup, uint16_t tid, const quor::String& name) {
    const Velmora5::Session session = setup.getSession();
    return VM5_containsUtf8ForTidAndVid(session.handle(), tid, VID_NAME, name.toUtf8().c_str());
}
