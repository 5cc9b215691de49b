#pragma once

namespace quor {

/// The base of objects that treat other objects according to their classes. A derived class also inherits
/// from the VTarget of each class that it knows.
class Visitor {
  public:
    virtual ~Visitor() = default;
};

template <class Visited>
class VTarget {
  public:
    virtual void visit(Visited& object) = 0;

  protected:
    ~VTarget() = default;
};

/// Passes the object to the visitor. Returns false if the visitor doesn't know exactly this class.
template <class Visited>
bool tryVisit(Visitor& visitor, Visited& object) {
    auto* const target = dynamic_cast<VTarget<Visited>*>(&visitor);
    if (target) target->visit(object);
    return target != nullptr;
}

} // namespace quor
