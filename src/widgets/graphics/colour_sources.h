#pragma once

#include "widgets/graphics/smart_colour.h"

namespace qwx {

/// The source of an unset colour: opaque black without a name.
class InvalidColourSource final : public ObservedColour {
  public:
    static InvalidColourSource& instance();

    quor::ColourRgba colour() const override { return {}; }
    quor::String name() const override { return {}; }
    quor::String reference() const override { return {}; }
};

/// A colour of the "Named" group, which never changes.
class ColourSourceStatic final : public ObservedColour {
  public:
    ColourSourceStatic(quor::String name, quor::ColourRgba colour) : text(std::move(name)), value(colour) {}

    quor::ColourRgba colour() const override { return value; }
    quor::String name() const override { return text; }
    quor::String reference() const override;

  private:
    const quor::String text;
    const quor::ColourRgba value;
};

/// A colour of the desktop, which the program's theme may replace.
class ColourSourceSystem final : public ObservedColour {
  public:
    ColourSourceSystem(wxSystemColour index, quor::String name) : index(index), text(std::move(name)) {}

    quor::ColourRgba colour() const override;
    quor::String name() const override { return text; }
    quor::String reference() const override;

  private:
    friend class ColourGroupSystem; // sets replacements and announces changes

    const wxSystemColour index;
    const quor::String text;
    quor::ColourRgba replacement{0, 0, 0, 0}; // used unless it is transparent
};

/// A mixture of two other sources. Its observers own it: it is destroyed when the last one is removed.
class ColourSourceTint final : public ObservedColour, private IColourObserver {
  public:
    /// Either source may be null, which counts as opaque black.
    ColourSourceTint(IColourSource* first, IColourSource* second, float share);

    void addObserver(IColourObserver* observer) override;
    void removeObserver(IColourObserver* observer) override;
    quor::ColourRgba colour() const override { return value; }
    quor::String name() const override;
    quor::String reference() const override;
    bool dependsOn(const IColourSource* other) const override;

  private:
    ~ColourSourceTint() override;
    void colourChanged(IColourSource* source) override;
    void sourceReplaced(IColourSource* old, IColourSource* replacement) override;
    quor::ColourRgba mixed() const;

    IColourSource* first;
    IColourSource* second;
    const float share;
    quor::ColourRgba value;
    int observerCount = 0;
};

/// A colour that the program sets for each theme. It has a name, and gets its colour from `setting`.
class ColourSourcePreference final : public ObservedColour, private IColourObserver {
  public:
    ColourSourcePreference(IColourSource* initial, quor::String name);
    ~ColourSourcePreference() override;

    /// The colour of the preference. Changing it changes everything that follows the preference.
    SmartColour& setting() { return chosen; }

    quor::ColourRgba colour() const override { return chosen.colour(); }
    quor::String name() const override { return text; }
    quor::String reference() const override;
    bool dependsOn(const IColourSource* other) const override;
    IColourSource* source() const override { return chosen.source(); }

  private:
    void colourChanged(IColourSource* source) override;
    void sourceReplaced(IColourSource*, IColourSource*) override {}

    SmartColour chosen;
    const quor::String text;
};

} // namespace qwx
