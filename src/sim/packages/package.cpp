/*
 * Loads a package from its archive into memory, and installs a loaded package in a setup.
 * loadPackage sets sourceFile and then runs a PackageReader inside a validation step: its
 * constructor unpacks the archive, and read() takes the manifest, the firmware and the DBC
 * references from it. Problems go to one shared Diagnostics, where check() reports and goes on,
 * require() abandons the current part, and runPart() confines that to one part, so a single load
 * can report several problems.
 */
#include "sim/packages/package.h"

#include "framework/serial/parsers/reporter.h"
#include "framework/services/files.h"
#include "sim/packages/firmware_image.h"
#include "sim/packages/model_installer.h"
#include "sim/packages/model_signals.h"
#include "sim/packages/package_archive.h"
#include "sim/packages/package_manifest.h"

namespace JwModelPackageLocal {
namespace {

// Fills the caller's Package step by step. The archive is opened from package.sourceFile during
// construction, so that field must be set before.
class PackageReader {
  public:
    PackageReader(Package& package, Diagnostics& diagnostics)
        : package(package), diagnostics(diagnostics), archive(package.sourceFile, diagnostics) {}

    void read() {
        const DiagnosticsContext inManifest(diagnostics, package.sourceFile + "/" + manifestName);
        // Nothing else can be checked without a parsed manifest, so this is not wrapped in
        // runPart() and a failure ends the whole read.
        const quor::JsonObject root = parseManifest(archive.referencedEntry(manifestName), diagnostics);
        const ManifestFields manifest{root, diagnostics};
        const bool isKnownVersion = checkManifestFormat(manifest);
        readIdentity(manifest);
        const std::string firmwarePath = manifest.requireString("firmware");
        diagnostics.runPart([&] { readFirmware(firmwarePath); });
        package.receive = readReferences(root, "rx");
        package.transmit = readReferences(root, "tx");
        // Must follow the reads above, because they mark the entries they use; earlier, entries
        // still to be read would be reported.
        archive.reportUnreferenced();
        // The archive stores no entry with a declared size of 0, so empty firmware means that
        // readFirmware() was stopped and has reported why.
        if (isKnownVersion && !package.firmware.empty()) {
            const DiagnosticsContext inFirmware(diagnostics,
                                                package.sourceFile + "/" + quor::String(firmwarePath));
            diagnostics.runPart([&] { checkFirmware(package, root, diagnostics); });
        }
        // The parsed databases are dropped here. The calls serve to report DBC problems at load
        // time, while the package keeps the raw bytes.
        parseDbcList(package.receive, diagnostics);
        parseDbcList(package.transmit, diagnostics);
    }

  private:
    void readIdentity(const ManifestFields& manifest) {
        const std::string name = manifest.requireString("name");
        package.name = name;
        // The limit counts bytes, not characters: 600 letters of two bytes each make 1200 and are
        // reported. Reading goes on, so the fields below are still checked.
        diagnostics.check(name.size() <= 1024,
                          "Model name contains %0 UTF-8 bytes; at most 1024 are allowed. Ask the model "
                          "supplier to shorten the name.",
                          name.size());
        package.epk = manifest.requireString("epk");
        package.ipcHash = manifest.requireString("ipc_hash");
        const quor::JsonValue* const flag = manifest.object.find("protected");
        // Tests whether the value is a boolean, not whether it is true. The field is optional;
        // without it isProtected stays false.
        if (flag && diagnostics.check(flag->boolean(),
                                      "Manifest field 'protected' is not a boolean. Ask the model supplier "
                                      "to use true or false, not a string or number."))
            package.isProtected = *flag->boolean();
    }

    void readFirmware(const std::string& path) {
        diagnostics.require(path.ends_with(".bin"),
                            "Manifest firmware path '%0' does not end in '.bin'. Ask the model supplier to "
                            "reference the firmware binary by its archive path.",
                            path);
        package.firmware = archive.referencedEntry(path);
    }

    std::vector<DbcReference> readReferences(const quor::JsonObject& root, const char* field) {
        const quor::JsonValue* const list = root.find(field);
        if (!diagnostics.check(list && list->array(),
                               "Manifest field '%0' is missing or is not an array of DBC paths. Ask the "
                               "model supplier to supply an array, using [] when no DBC files are needed.",
                               field))
            return {};
        std::vector<DbcReference> references;
        // Counts array positions from 1, including failed elements. With ["a.dbc", 5, "b.dbc"] the
        // report names reference 2, and the result still holds the other two.
        size_t number = 0;
        for (const quor::JsonValue& element : *list->array())
            diagnostics.runPart([&] { references.push_back(readReference(element, field, ++number)); });
        return references;
    }

    DbcReference readReference(const quor::JsonValue& element, const char* field, size_t number) {
        const std::string* const path = element.string();
        diagnostics.require(path && path->ends_with(".dbc"),
                            "Manifest '%0' reference %1 is not a path ending in '.dbc'. Ask the model "
                            "supplier to correct this array element.",
                            field, number);
        // Counts before comparing, so the 254th path passes and the 255th fails. Elements rejected
        // above are not counted.
        diagnostics.require(++referenceCount <= 254,
                            "Manifest '%0' reference %1 ('%2') exceeds the limit of 254 DBC references "
                            "across RX and TX. Ask the model supplier to reduce the references.",
                            field, number, *path);
        const std::string& bytes = archive.referencedEntry(*path);
        // Each reference makes its own copy, so a file listed repeatedly counts each time: 16
        // references to a 1048576-byte entry just fit, and a 17th fails.
        diagnostics.require(
            referencedBytes + bytes.size() <= mostPackageBytes,
            "DBC reference '%0' adds %1 bytes to %2 referenced bytes, exceeding the 16777216-byte limit. Ask "
            "the model supplier to reduce repeated references or DBC sizes.",
            *path, bytes.size(), referencedBytes);
        referencedBytes += bytes.size();
        return {*path, bytes};
    }

    Package& package;
    Diagnostics& diagnostics;
    PackageArchive archive;
    // This count and the byte total below run on across the calls for "rx" and "tx", so the limits
    // apply to both lists together.
    size_t referenceCount = 0;
    uint64_t referencedBytes = 0;
};

} // namespace

void Package::install(Setup& setup) const {
    quor::parsers::ListReporter reporter;
    if (!installPackage(*this, setup, FirmwareStorage::Embedded, isProtected, reporter))
        reporter.throwCollected();
}

std::optional<Package> loadPackage(const quor::String& path, quor::parsers::Reporter& reporter) {
    Package package;
    package.sourceFile = quor::absolutePath(path);
    // The reader is constructed inside the step, so that an archive that can't be opened is
    // handled like a problem found by read().
    const auto read = [&](Diagnostics& diagnostics) { PackageReader(package, diagnostics).read(); };
    if (!runValidationStep(reporter, package.sourceFile, read)) return std::nullopt;
    return package;
}

Package loadPackage(const quor::String& path) {
    quor::parsers::ListReporter reporter;
    std::optional<Package> package = loadPackage(path, reporter);
    if (!package) reporter.throwCollected();
    // Reached only with a value, since throwCollected() leaves the function otherwise. The move
    // avoids copying the firmware and DBC bytes out of the optional.
    return std::move(*package);
}

} // namespace JwModelPackageLocal
