#pragma once

#include "can/database/import_can.h"
#include "sim/packages/model_signals.h"

namespace JwModelPackageLocal {

/// Makes sources and channels of the signals that a model sends, in the place of those of an earlier build.
/// Names that other channels have cancel it.
class ModelRxImporter final : public ImportCan {
  public:
    ModelRxImporter(Setup& setup, const Databases& databases);

  private:
    bool isProtected() const override { return false; }
    void importDefinitions() override;

    const Databases& databases;
};

} // namespace JwModelPackageLocal
