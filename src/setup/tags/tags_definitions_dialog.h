#pragma once

#include "framework/base/string_list.h"
#include "framework/models/model_editor_factory.h"
#include "framework/models/model_proxy_back_inserter.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

class Setup;
class TagDefinitionsModel;

/// A dialog to define and remove the tags that can be chosen in a setup. The user can also pick some of them.
class TagsDefinitionsDialog final : public qwx::Dialog, private quor::ModelEditorFactory {
  public:
    TagsDefinitionsDialog(wxWindow* parent, Setup& setup);

    /// Emitted when the user picks a single tag by a double click.
    const quor::Signal<const quor::String&> tagChosen;

    quor::StringList selectedNames() const;

  private:
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const quor::ModelIndex& index,
                           const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) override;
    void beginNewEntry();
    /// Defines a tag. Returns false if this fails, or if the tag was already defined.
    bool addNewTag(const quor::String& name);

    void onGridKeyDown(wxKeyEvent& event);
    void removeSelectedTags();
    void explainCommonTags(const quor::StringList& names);
    bool confirmRemoval(const quor::StringList& names);

    Setup& setup;
    TagDefinitionsModel& definitions;
    quor::ModelProxyBackInserter rows; // the definitions, and an extra row to add another one
    qwx::GenericModelEditor editor;
    bool startsNextEntry = false; // true if Enter has confirmed the typed tag
};
