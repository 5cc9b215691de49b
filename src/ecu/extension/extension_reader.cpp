#include "ecu/extension/extension_reader.h"

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/extension/extension_keys.h"
#include "ecu/extension/extension_values.h"
#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/null_calibration.h"
#include "ecu/model/qin.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/serial/parsers/version_range.h"
#include "framework/services/files.h"

namespace quorcom::edx {

namespace {

constexpr int mostOpenTexts = 256;
/// The limit for nested texts and conditional blocks together, which have to fit into the stack.
constexpr int mostOpenBlocks = 600;
/// If each file includes the next one twice, the work doubles with every file.
constexpr int mostIncludes = 4096;

struct ConditionalEntry {
    std::string condition;
    std::map<std::string, std::string> versionRanges; ///< by the name of the version
    std::optional<ValueReader::Position> value;
};

class ExtensionReader {
  public:
    explicit ExtensionReader(EcuDefExtension& extension) : extension(extension) {}

    void readFile(const String& path) {
        using quor::parsers::Code;
        const auto files = std::make_shared<quor::parsers::SourceFiles>();
        // Devices and pipes may never end.
        const Code error = quor::isRegularFile(path) ? files->open(path.toUtf8()).error : Code::OpenFailed;
        if (error != Code::None) return report(quor::translate("Failed to open file %0").arg(path), error);
        readSource(quor::parsers::SourceStack(files), path);
    }

    void readSource(quor::parsers::SourceStack source, const String& name) {
        const quor::ValueScope deeper(openTexts, openTexts + 1);
        const quor::ValueScope named(currentName, &name);
        if (openTexts > mostOpenTexts || openBlocks > mostOpenBlocks) {
            hasReachedLimit = true;
            return report(quor::translate("EDX include recursion limit reached (255)"));
        }
        OnceReporter reporter(extension.messages);
        ValueReader reader(source, &reporter);
        if (!reader.isAt(quor::parsers::JsonSymbol::BeginObject))
            return report(quor::translate("Expected object at root of file"));
        readRoot(reader);
    }

  private:
    void report(const String& text, quor::parsers::Code code = quor::parsers::Code::Internal) {
        extension.messages.report({code, {}, text.toUtf8()});
    }

    void readRoot(ValueReader& reader) {
        const quor::ValueScope deeper(openBlocks, openBlocks + 1);
        reader.readMembers([&](const std::string& key) {
            if (key == "conditional") return readConditional(reader);
            if (key == "includes") return readIncludes(reader);
            readRootKey(reader, key, extension);
        });
    }

    void readIncludes(ValueReader& reader) {
        reader.readOneOrMany([&] {
            if (const auto path = reader.readText(); path && !hasReachedLimit) include(*path);
        });
    }

    void include(String path) {
        if (++includeCount > mostIncludes) {
            hasReachedLimit = true;
            return report(quor::translate("EDX include limit reached (%0)").arg(mostIncludes));
        }
        if (!quor::isAbsolutePath(path)) {
            if (!quor::isAbsolutePath(*currentName))
                return report(quor::translate("EDX include: parent file is not on disk"));
            path.Replace(wxS("\\"), wxS("/"));
            path = quor::appendPath(quor::parentPath(*currentName), path);
        }
        extension.includedFiles.push_back(path);
        readFile(path);
    }

    void readConditional(ValueReader& reader) {
        using enum quor::parsers::JsonSymbol;
        if (!reader.beginArray()) return reader.reportExpected(BeginArray);
        if (!reader.isAt(BeginArray)) return readChain(reader);
        reader.readElements([&] {
            if (reader.beginArray())
                readChain(reader);
            else
                reader.reportExpected(BeginArray);
        });
    }

    /// Applies only the first entry whose condition is true.
    void readChain(ValueReader& reader) {
        bool isDecided = false;
        reader.readElements([&] {
            if (isDecided || !reader.isAt(quor::parsers::JsonSymbol::BeginObject)) return reader.skip();
            const ConditionalEntry entry = readEntry(reader);
            isDecided = !reader.hasStopped() && holds(entry);
            if (isDecided) apply(reader, entry);
        });
    }

    static ConditionalEntry readEntry(ValueReader& reader) {
        ConditionalEntry entry;
        reader.readMembers([&](const std::string& key) {
            if (key == "condition") {
                entry.condition = reader.readText().value_or("");
            } else if (key == "version" || key == "version_raw" || key == "version_extension" ||
                       key == "epk") {
                entry.versionRanges[key] = reader.readText().value_or("");
            } else {
                if (key == "value") entry.value = reader.savePosition();
                reader.skip();
            }
        });
        return entry;
    }

    bool holds(const ConditionalEntry& entry) {
        const Qin* const definition = extension.definition();
        bool isInRanges = true;
        for (const auto& [version, text] : entry.versionRanges) {
            if (text.empty()) continue;
            const quor::VersionRangeExpr range(text, &extension.messages);
            isInRanges &= definition && range.matches(definition->versionCalled(version));
        }
        return entry.condition.empty() ? isInRanges : isTrue(entry.condition);
    }

    bool isTrue(const std::string& condition) {
        const NullCalibration zeros(extension.definition());
        FormulaA2LVM formula;
        try {
            return formula.compile(condition, &zeros, &extension.messages) && formula.evaluate() != 0;
        } catch (const std::exception& error) {
            report(error.what());
            return false;
        }
    }

    void apply(ValueReader& reader, const ConditionalEntry& entry) {
        if (!entry.value) return reader.reportExpected(quor::parsers::JsonSymbol::BeginObject);
        const ValueReader::Position behind = reader.savePosition();
        reader.restorePosition(*entry.value);
        readRoot(reader);
        reader.restorePosition(behind);
    }

    EcuDefExtension& extension;
    const String* currentName = nullptr;
    int openTexts = 0, openBlocks = 0, includeCount = 0;
    bool hasReachedLimit = false;
};

} // namespace

void readExtensionText(EcuDefExtension& extension, std::string_view text, const String& name) {
    ExtensionReader(extension).readSource(quor::parsers::SourceStack(text, name.toUtf8()), name);
}

void readExtensionFile(EcuDefExtension& extension, const String& path) {
    ExtensionReader(extension).readFile(path);
}

} // namespace quorcom::edx
