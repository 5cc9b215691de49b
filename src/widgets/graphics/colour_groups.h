#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/base/guarded_object.h"
#include "widgets/graphics/colour_sources.h"

namespace qwx {

/// A group of colour sources that the user and the code refer to by name. Upper and lower case are the same.
class ColourGroup {
  public:
    virtual ~ColourGroup() = default;

    const quor::String& name() const { return text; }
    virtual int count() const = 0;
    virtual IColourSource* at(int index) const = 0;

    /// Returns the index of a name. Also accepts the longer names of the program's own colours, such as
    /// "QuorYellow".
    std::optional<int> indexOfName(const quor::String& name) const;
    /// Returns the index of the first source that has this colour at the moment.
    std::optional<int> indexOfColour(quor::ColourRgba colour) const;
    /// Returns null if no source has that name.
    IColourSource* find(const quor::String& name) const;
    /// Returns the text by which `findColourSource` finds the source, such as "Named/Red".
    quor::String reference(const IColourSource& source) const;

  protected:
    explicit ColourGroup(const char* name) : text(name) {}

  private:
    const quor::String text;
};

/// The desktop's colours, in the order of `wxSystemColour`. Observers are notified when the desktop's colours
/// change.
class ColourGroupSystem final : public ColourGroup, public quor::GuardedObject {
  public:
    static ColourGroupSystem& instance();

    int count() const override { return static_cast<int>(sources.size()); }
    IColourSource* at(int index) const override { return sources.at(index).get(); }
    /// Replaces a colour of the desktop for a theme. A transparent colour removes the replacement. Observers
    /// are only notified by `announceSystemColours`.
    void setOverride(wxSystemColour index, quor::ColourRgba colour);

  private:
    ColourGroupSystem();
    void announceAll();

    std::vector<std::unique_ptr<ColourSourceSystem>> sources;
};

/// The colours with fixed names, such as "Red".
class ColourGroupStatic final : public ColourGroup {
  public:
    static ColourGroupStatic& instance();

    int count() const override { return static_cast<int>(sources.size()); }
    IColourSource* at(int index) const override { return sources.at(index).get(); }

  private:
    ColourGroupStatic();

    std::vector<std::unique_ptr<ColourSourceStatic>> sources;
};

/// The colours that the program sets for each theme, in the order in which it adds them.
class ColourGroupPreferences final : public ColourGroup {
  public:
    static ColourGroupPreferences& instance();

    int count() const override { return static_cast<int>(sources.size()); }
    IColourSource* at(int index) const override { return sources.at(index).get(); }
    ColourSourcePreference& add(std::unique_ptr<ColourSourcePreference> source);

  private:
    ColourGroupPreferences() : ColourGroup("Preferences") {}

    std::vector<std::unique_ptr<ColourSourcePreference>> sources;
};

/// Returns the groups "System", "Named" and "Preferences".
const std::vector<ColourGroup*>& colourGroups();
/// Returns the source to which a reference such as "Named/Red" refers, or null. If the reference is only a
/// name, such as "Red", the first group that has the name is used.
IColourSource* findColourSource(const quor::String& reference);

} // namespace qwx
