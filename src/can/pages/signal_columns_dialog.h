#pragma once

#include <functional>

#include "can/layout/column_choice.h"
#include "framework/models/random_access_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

/// Lets the user choose the columns of a table and their order.
class SignalColumnsDialog final : public qwx::Dialog {
  public:
    SignalColumnsDialog(wxWindow* parent, const ColumnChoice& choice,
                        const std::function<quor::String(int id)>& titleOf);
    ~SignalColumnsDialog() override;

    /// Refuses a choice without any column.
    void accept() override;
    ColumnChoice result() const { return {model.rows()}; }

    qwx::GenericModelEditor editor;

  private:
    using Entry = ColumnChoice::Entry;
    quor::VectorModel<Entry, quor::FieldTraitsColumns<Entry>> model;
};
