#pragma once

#include <memory>
#include <optional>

#include "ecu/extension/ecu_resources.h"
#include "ecu/extension/record_list.h"
#include "framework/base/colour.h"

namespace quorcom::edx {

struct Connector;
struct ConnectorSection;

enum class Shape { None, Rect, RoundRect, Circle, Text };
/// `End` is the right side or the bottom.
enum class Alignment { Inherit = 0, Center = 2, End = 3 };
enum class WirePattern { Solid, Diagonal, Transverse, Longitudinal, Line };
enum class PinDirection { Input, Output, InputAndOutput, NotGiven };

struct Point {
    double x = 0, y = 0;
};

struct Size {
    double width = 0, height = 0;
};

/// The fields that each part of a connector's drawing has.
struct Drawn {
    Point pos;
    Size size;
    std::string comment;
};

struct Lettered : Drawn {
    Alignment textAlign = Alignment::Inherit, textValign = Alignment::Inherit;
    std::string font;
};

struct Wire {
    std::vector<quor::ColourRgba> colour;
    std::vector<int> widths;
    WirePattern pattern = WirePattern::Solid;
    std::string text;
};

/// An additional use of a pin, which applies while the formula isn't 0.
struct UsedIf {
    std::string func; ///< the text that is shown for the use
    Expression expr;
    std::string option{}; ///< if set, is used instead of the formula
};

struct Pin : Drawn {
    std::string id, func, mux;
    PinDirection dir = PinDirection::NotGiven;
    /// The numbers of the ECU's resources at this pin.
    std::optional<int> pwm, outPin, outPin2, swt, swt2, a2d, timer, ign, fuel;
    Pullup pullup;
    Shape shape = Shape::None;
    Wire wire;
    std::vector<UsedIf> usedIf;
    std::weak_ptr<const ConnectorSection> section;

    /// Derives the direction from the pin's numbers if none is given.
    void inferDirection();
    /// Return labels such as "A2D A05, Switch S3" and "A05, S3".
    quor::String longLabel() const;
    quor::String shortLabel() const;
};

struct DiagramItem : Lettered {
    std::string id, text;
    Shape shape = Shape::Rect;
    double radius = 0, strokeWidth = 1;
    bool fill = false;
};

struct ConnectorSection : Lettered {
    std::string id;
    Point pinOffset;
    RecordList<Pin> pins;
    std::vector<DiagramItem> diagram;
    std::weak_ptr<const Connector> connector;
};

struct Connector : Lettered {
    std::string id, part;
    RecordList<ConnectorSection> sections;
};

} // namespace quorcom::edx
