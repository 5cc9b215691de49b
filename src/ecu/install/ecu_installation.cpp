#include "ecu/install/ecu_installation.h"

#include "ecu/qin/definition_file_kind.h"
#include "ecu/qin/qin_file.h"
#include "framework/base/hex.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/services/file_hash.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"

namespace quorcom {

using quor::String;

namespace {

/// Returns a folder that all programs of the maker share.
String makersFolder(quor::ProgramFolder kind, const char* name) {
    const String folder =
        quor::pathInFolder(quor::pathInFolder(quor::knownFolder(kind), quor::product::maker), name);
    if (!quor::isDirectory(folder)) quor::createDirectories(folder);
    return folder;
}

} // namespace

String EcuInstallation::fullPath() const {
    const bool isComplete =
        fileName.empty() || !quor::parentPath(fileName).empty() || quor::isDirectory(fileName);
    return isComplete ? fileName : quor::pathInFolder(installationFolder(), fileName);
}

std::string EcuInstallation::digest() const {
    if (const std::string* const told = identity.stringPointer("FileSha1")) return *told;
    return quor::isRegularFile(fullPath()) ? definitionFileDigest(fullPath()) : std::string();
}

String installationFolder() {
    return makersFolder(quor::ProgramFolder::SharedData, "QIN");
}

String manifestFolder() {
    return makersFolder(quor::ProgramFolder::UserData, "v4_00");
}

String manifestFilePath() {
    return quor::pathInFolder(manifestFolder(), "ecu_installations.xml");
}

std::string definitionFileDigest(const String& path) {
    return quor::toHex(quor::FileHash::sha1(path));
}

EcuIdentity identityOfDefinitionFile(const String& path) {
    return isA2lFile(path) || isEcuDefinitionFile(path) ? EcuIdentity() : readQinIdentity(path);
}

} // namespace quorcom
