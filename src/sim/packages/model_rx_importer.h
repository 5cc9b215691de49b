#pragma once

#include "can/database/import_can.h"
#include "sim/packages/model_signals.h"

namespace JwModelPackageLocal {

/// Makes sources and channels of the signals that a model sends. Those of an earlier build keep their items
/// and get new contents, so that gauges and other channels stay bound. Any other clash of names cancels.
class ModelRxImporter final : public ImportCan {
  public:
    ModelRxImporter(Setup& setup, const Databases& databases, Diagnostics& diagnostics);

  private:
    bool isProtected() const override { return false; }
    void importDefinitions() override;

    void replaceSignal(const Item& source, const sdb::Signal& signal);
    void replaceSource(const Item& source, const sdb::Signal& signal);
    Item takeOutput(const quor::String& name);
    void replaceChannel(const Item& channel, const quor::String& name);

    const Databases& databases;
    Diagnostics& diagnostics;
};

} // namespace JwModelPackageLocal
