#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ecu/calibration/calibration_aspect.h"
#include "ecu/calibration/output_names.h"
#include "framework/base/product.h"
#include "framework/models/variant.h"

namespace quorcom {

struct ExtensionFileSource;

/// The data of a calibration other than its bytes and its log maps.
struct CalibrationDetails {
    /// The program that saved the file.
    quor::String editorName = quor::product::title, editorVersion = quor::product::version,
                 vendor = quor::product::maker;
    quor::String notes, userScalarText;
    std::string templateText;
    OutputNames outputNames;
    quor::VariantMap miscItems;
    std::optional<CalibrationAspect> aspect;
    /// Extension texts, which are read after those of the definition.
    std::vector<std::shared_ptr<const ExtensionFileSource>> definitionPackages;
};

} // namespace quorcom
