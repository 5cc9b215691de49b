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

/// The messages of parsers, in the order in which they were reported.
using ParserMessageModel = quor::DequeModel<quor::parsers::Message, ParserMessageTraits>;

/// Adds all messages of a parser to a model. The parser may run on any thread.
class ParserMessageReporter final : public quor::parsers::Reporter {
  public:
    explicit ParserMessageReporter(std::shared_ptr<ParserMessageModel> model) : model(std::move(model)) {}

    void report(const quor::parsers::Message& message) override;

  private:
    const std::shared_ptr<ParserMessageModel> model;
};

} // namespace qwx
