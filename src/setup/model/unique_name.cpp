#include "setup/model/unique_name.h"

#include "setup/model/setup.h"

quor::String makeUniqueName(const Setup& setup, uint16_t tid, const NamePattern& pattern) {
    const Velmora5::Session session = setup.getSession();
    const auto isTaken = [&](const quor::String& name) {
        return VM5_containsUtf8ForTidAndVid(session.handle(), tid, VID_NAME, name.toUtf8().c_str());
    };
    quor::String name = pattern.baseName;
    for (uint32_t number = 1; name.empty() || isTaken(name); ++number)
        name = pattern.prefix + quor::toString(number) + pattern.suffix;
    return name;
}
