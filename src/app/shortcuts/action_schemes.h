#pragma once

#include <vector>

#include "framework/models/random_access_model.h"

class MainFrameActions;

/// A set of shortcuts that is stored under a name.
struct ActionScheme {
    quor::String name; ///< the name of its file without the extension
    quor::String path;
};

class ActionSchemeTraits : public quor::FieldTraitsColumns<ActionScheme> {
  public:
    ActionSchemeTraits();
};

using ActionSchemeModel = quor::DequeModel<ActionScheme, ActionSchemeTraits>;

/// Returns the path of the file with the shortcuts that are in use.
quor::String userActionSchemePath();
/// Returns the folder of the schemes, and creates it if it is missing.
quor::String actionSchemesFolder();
/// Returns all schemes, sorted by their names.
std::vector<ActionScheme> findActionSchemes();
/// Returns the path for a scheme of this name. Throws a quor::Exception if the name is empty, starts with a
/// dot, or contains a slash or backslash.
quor::String actionSchemePath(const quor::String& name);

/// Gives the commands the shortcuts that the user chose in an earlier run. A damaged file is set aside.
void applyUserActionScheme(MainFrameActions& actions);
