#pragma once

#include "can/database/import_can.h"
#include "sim/packages/model_signals.h"

namespace JwModelPackageLocal {

/// Imports the signals that a model sends, and replaces those of an earlier build. If another channel has the
/// name of a signal, the import is cancelled.
class ModelRxImporter final : public ImportCan {
  public:
    ModelRxImporter(Setup& setup, const Databases& databases);

  private:
    bool isProtected() const override { return false; }
    void importDefinitions() override;

    const Databases& databases;
};

} // namespace JwModelPackageLocal
