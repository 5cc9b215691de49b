#pragma once

#include <functional>
#include <map>
#include <optional>
#include <typeindex>
#include <unordered_map>
#include <utility>

#include "docking/dock_component.h"

/// Maps the class names in stored layouts to recipes, which tell how objects of the class are made and
/// stored. The case of the names doesn't matter.
template <class Object, class Recipe>
class ClassRegistry {
  public:
    template <class Class>
    void add(const quor::String& name, Recipe recipe) {
        static_assert(std::is_base_of_v<Object, Class>);
        names.insert_or_assign(typeid(Class), name);
        recipes.insert_or_assign(name.lower(), std::move(recipe));
    }

    /// Returns the name of the object's class, or an empty text if that class hasn't been added.
    quor::String nameOf(const Object& object) const {
        const auto found = names.find(typeid(object));
        return found != names.end() ? found->second : quor::String();
    }
    /// Returns the recipe for the class with this name, or null if there is none.
    const Recipe* find(const quor::String& name) const {
        const auto found = recipes.find(name.lower());
        return found != recipes.end() ? &found->second : nullptr;
    }

  private:
    std::unordered_map<std::type_index, quor::String> names;
    std::map<quor::String, Recipe> recipes;
};

/// The components of layouts.
using DockClassRegistry = ClassRegistry<DockComponent, std::function<DockComponentPtr()>>;
const DockClassRegistry& dockClassRegistry();

/// Tells how a loaded layout gets a panel, and which settings of the panel are stored.
struct PanelRecipe {
    /// Returns a new or an existing panel, or null if the panel isn't available.
    std::function<wxWindow*(wxWindow* parent)> create;
    /// Loads or stores the panel's own settings in the archive's current element. May be empty.
    std::function<void(quor::Archive& archive, wxWindow& panel)> serialize;
};

/// The windows that layouts can show. The program adds its panels when it starts.
using PanelClassRegistry = ClassRegistry<wxWindow, PanelRecipe>;
PanelClassRegistry& panelClassRegistry();
