#pragma once

#include "framework/models/model.h"

namespace quor {

/// The base of models that present another model, their source, in another form: with fewer rows, in another
/// order, or as a list instead of a tree. A proxy doesn't own its source.
///
/// Derived classes implement the two index mappings, and override the functions that react to changes of the
/// source. An index without a counterpart is mapped to the invalid index.
class ModelProxy : public Model {
  public:
    ModelProxy() = default;
    ModelProxy(const ModelProxy&) = delete;

    /// With null, the proxy shows nothing.
    virtual void setSourceModel(Model* source);

    Model* delegateFor() const override { return source.get(); }
    ModelIndex mapToDelegate(const ModelIndex& index) const override = 0;
    ModelIndex mapFromDelegate(const ModelIndex& index) const override = 0;

  protected:
    /// Announces only a single new row. Derived classes that can show several new rows at once override this.
    virtual void onSourceRowsInserted(const ModelIndex& parent, int first, int last);
    virtual void onSourceRowsRemoved(const ModelIndex& parent, int first, int last);
    virtual void onSourceColumnsInserted(const ModelIndex& parent, int first, int last);
    virtual void onSourceColumnsRemoved(const ModelIndex& parent, int first, int last);
    virtual void onSourceLayoutAboutToChange();
    virtual void onSourceLayoutChanged();
    /// Announces the changes of those cells that the proxy shows.
    virtual void onSourceChanged(const ModelSelection& selection, const Model* model);

  private:
    GuardedPtr<Model> source;
};

/// A proxy that shows the rows of its source as they are, so that ModelAddTraits can give them other columns.
template <class Source>
class ModelProxyGet : public ModelProxy {
  public:
    using Row = typename Source::Row;

    /// Throws std::bad_cast for a model of another type.
    void setSourceModel(Model* model) override {
        typedSource = model ? &dynamic_cast<Source&>(*model) : nullptr;
        ModelProxy::setSourceModel(model);
    }
    Source* sourceModel() const { return typedSource.get(); }
    decltype(auto) rowAt(const ModelIndex& index) const { return sourceModel()->rowAt(index); }

    ModelIndex mapToDelegate(const ModelIndex& index) const override { return index; }
    ModelIndex mapFromDelegate(const ModelIndex& index) const override { return index; }
    ModelSelection mapSelectionToDelegate(const ModelSelection& selection) const override {
        return selection;
    }
    ModelSelection mapSelectionFromDelegate(const ModelSelection& selection) const override {
        return selection;
    }

  protected:
    void onSourceRowsInserted(const ModelIndex& parent, int first, int last) override {
        rowsInserted.emit(parent, first, last);
    }
    void onSourceRowsRemoved(const ModelIndex& parent, int first, int last) override {
        rowsRemoved.emit(parent, first, last);
    }
    void onSourceColumnsInserted(const ModelIndex& parent, int first, int last) override {
        columnsInserted.emit(parent, first, last);
    }
    void onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) override {
        columnsRemoved.emit(parent, first, last);
    }

  private:
    GuardedPtr<Source> typedSource;
};

} // namespace quor
