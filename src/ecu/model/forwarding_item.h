/*
 * Declares a base class for items whose numbers are to be read like those of another object. A
 * derived class implements `sourceFor`, and the overrides send their work to the object that it
 * names. If it names none, they return simple defaults, of which a derived class can replace the
 * two ranges.
 */
#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// An item that lets other objects convert its values and write them as text.
class ForwardingItem : public QinItem {
  public:
    using QinItem::QinItem;

    TaggedNumber::Tag rawType(const ICalibration*) const override;
    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    ValueRange rawRange(const Dimensions&, const ICalibration*) const override;
    ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const override;
    String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                     const ICalibration*) const override;
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;

  protected:
    /// The object that converts a cell, and the cell's position there.
    struct Source {
        const MetaObject* object = nullptr;
        // Keeps its default if `sourceFor` sets only the object.
        Dimensions position{};
    };

    // The object may be null, which selects the fallbacks. It is not owned, and the overrides here
    // use it only until they return.
    virtual Source sourceFor(const Dimensions& position) const = 0;
    virtual ValueRange fallbackRawRange() const { return {uint8_t(0), uint8_t(255)}; }
    virtual ValueRange fallbackRange() const { return {0.0, 1.0}; }
};

} // namespace quorcom
