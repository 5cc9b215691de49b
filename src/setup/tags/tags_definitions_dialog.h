#pragma once

#include "framework/base/string_list.h"
#include "framework/models/model_editor_factory.h"
#include "framework/models/model_proxy_back_inserter.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

class Setup;
class TagDefinitionsModel;

/// Defines and removes the tags that can be chosen in a setup, and lets the user pick some of them.
class TagsDefinitionsDialog final : public qwx::Dialog, private quor::ModelEditorFactory {
  public:
    TagsDefinitionsDialog(wxWindow* parent, Setup& setup);

    /// The user has picked a single tag by a double click.
    const quor::Signal<const quor::String&> tagChosen;

    quor::StringList selectedNames() const;

  private:
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const quor::ModelIndex& index,
                           const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) override;
    void beginNewEntry();
    /// Whether the tag is new, and defined now.
    bool addNewTag(const quor::String& name);

    void onGridKeyDown(wxKeyEvent& event);
    void removeSelectedTags();
    void explainCommonTags(const quor::StringList& names);
    bool confirmRemoval(const quor::StringList& names);

    Setup& setup;
    TagDefinitionsModel& definitions;
    quor::ModelProxyBackInserter rows; // the definitions, and one row more to add another
    qwx::GenericModelEditor editor;
    bool startsNextEntry = false; // Enter has confirmed the last one
};
