#include "ecu/calibration/calibration_file.h"

#include "ecu/calibration/calibration.h"
#include "ecu/calibration/calibration_errors.h"
#include "ecu/calibration/calibration_reader.h"
#include "ecu/model/qin.h"
#include "ecu/qin/identity_match.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "setup/store/session.h"

namespace quorcom {

quor::RefCountedGuardedPtr<Calibration> openCalibration(std::span<const char> file,
                                                        const quor::RefCountedGuardedPtr<Qin>& definition,
                                                        quor::StringList& messages) {
    using quor::translate;
    constexpr std::string_view magic = "velmora v";
    const char* const source = "buffer";
    if (file.size() < magic.size())
        throw BadCalibration(
            translate("Failed to read file - size is too small to be a valid calibration file: %0")
                .arg(source));
    const bool isStoreFile = quor::lower({file.data(), magic.size()}) == magic;
    Velmora5::Session session;
    const EcuIdentity identity = isStoreFile && session.openBytes(file) == VM5_ERROR_NONE
                                     ? readIdentity(session.root())
                                     : EcuIdentity();
    if (isStoreFile && identity.empty())
        throw BadCalibration(translate("Failed to read ECU identity from \"%1\"").arg(source));
    const EcuIdentity wanted = definition ? definition->identity : EcuIdentity();
    if (!identitiesMatch(wanted, identity))
        throw IncorrectCalibration(translate("Incorrect Calibration: loading %0 for %1")
                                       .arg(String(identity.displayNameOrUnknown()))
                                       .arg(String(wanted.displayNameOrUnknown())));
    if (!isStoreFile)
        throw BadCalibration(
            translate("This file does not appear to be a %0 calibration file").arg(quor::product::title));
    // May throw, and is therefore called before the new calibration takes over the definition.
    requireAcceptedVendor(session.root());
    const quor::RefCountedGuardedPtr<Calibration> calibration = new Calibration(definition);
    if (!calibration->load(session, messages))
        throw BadCalibration(translate("Failed to load calibration: \"%1\"").arg(source));
    calibration->setText(source);
    return calibration;
}

} // namespace quorcom
