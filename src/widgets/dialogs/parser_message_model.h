#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "framework/serial/parsers/reporter.h"

namespace qwx {

/// The columns of a list of messages.
class ParserMessageTraits final : public quor::FieldTraitsColumns<quor::parsers::Message> {
  public:
    enum ColumnId { Description, File, Line };

    ParserMessageTraits();
};

/// What parsers have said about their sources, in that order.
using ParserMessageModel = quor::DequeModel<quor::parsers::Message, ParserMessageTraits>;

/// Lists all that a parser says, whatever its thread. The model belongs to the UI thread: what a worker
/// reports is there before anything that the worker posts afterwards.
class ParserMessageReporter final : public quor::parsers::Reporter {
  public:
    explicit ParserMessageReporter(std::shared_ptr<ParserMessageModel> model) : model(std::move(model)) {}

    void report(const quor::parsers::Message& message) override;

  private:
    const std::shared_ptr<ParserMessageModel> model;
};

} // namespace qwx
