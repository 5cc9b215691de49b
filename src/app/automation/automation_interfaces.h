#pragma once

#include <functional>
#include <tuple>

#include "app/automation/automation_call.h"
#include "devices/driver_factory.h"

class AutomationServer;
struct AutomationInterface;
struct Shell;

/// What a client calls: the program itself, or something that was made for the client. The latter ends with
/// its client, or earlier if that says so.
class AutomationObject {
  public:
    AutomationObject() = default;
    AutomationObject(const AutomationObject&) = delete;
    AutomationObject& operator=(const AutomationObject&) = delete;
    virtual ~AutomationObject() = default;

    virtual const AutomationInterface& interface() const = 0;
};

template <class Type>
concept AutomationObjectPointer = std::convertible_to<Type, std::shared_ptr<AutomationObject>>;

/// One call on its way to a member's function.
class AutomationCall {
  public:
    AutomationCall(AutomationServer& server, std::shared_ptr<AutomationObject> target,
                   platform::RemoteCall call)
        : server(server), target(std::move(target)), call(std::move(call)) {}

    /// What a parameter of the function stands for: the main window's parts, the object that is called, this
    /// call, a later answer, or else the client's next argument.
    template <class Parameter>
    auto take() {
        using Type = std::remove_cvref_t<Parameter>;
        if constexpr (std::same_as<Type, Shell>) {
            return std::ref(shell());
        } else if constexpr (std::same_as<Type, AutomationCall>) {
            return std::ref(*this);
        } else if constexpr (std::derived_from<Type, AutomationObject>) {
            return std::ref(dynamic_cast<Type&>(*target));
        } else if constexpr (std::same_as<Type, AutomationAnswer>) {
            return AutomationAnswer(call);
        } else {
            const platform::RemoteValue& value = call.arguments().at(next++);
            if constexpr (std::same_as<Type, quor::String>)
                return quor::String(std::get<std::string>(value.content));
            else if constexpr (std::same_as<Type, quor::Variant>)
                return variantOf(value);
            else if constexpr (std::same_as<Type, AutomationOptions>)
                return optionsOf(value);
            else if constexpr (AutomationObjectPointer<Type>)
                return find(std::get<std::string>(value.content));
            else
                return std::get<Type>(value.content);
        }
    }

    template <class Type>
    platform::RemoteValue give(const Type& result) const {
        if constexpr (std::same_as<Type, quor::String>)
            return {result.toUtf8()};
        else if constexpr (std::same_as<Type, quor::Variant> || std::same_as<Type, AutomationOptions>)
            return remoteValueOf(result);
        else if constexpr (AutomationObjectPointer<Type>)
            return {offer(result)};
        else
            return {result};
    }

    /// The client needs the called object no more.
    void releaseTarget() const;
    /// What the client has selected, for itself alone; null before it does.
    Display::DriverFactoryPtr& selectedDisplay() const;

  private:
    /// Throws NoObject once the main window has gone.
    Shell& shell() const;
    /// Null for "/" and for what is no more.
    std::shared_ptr<AutomationObject> find(const std::string& path) const;
    /// Answers where the client finds it; "/" for null.
    std::string offer(const std::shared_ptr<AutomationObject>& object) const;

    AutomationServer& server;
    const std::shared_ptr<AutomationObject> target;
    const platform::RemoteCall call;
    size_t next = 0;
};

/// A method or a property that clients see.
///
/// Each is made from its function, which is a free one or a member of the called object. Its parameters and
/// its result give the types; `AutomationCall::take` tells which parameters aren't the client's. What goes
/// wrong is thrown. A function that takes an `AutomationAnswer` ends without the answer, which comes later.
class AutomationMember {
  public:
    /// Answers the results; nothing when they come later.
    using Run = std::function<std::optional<platform::RemoteValues>(AutomationCall&)>;

    /// The names are those of the client's arguments.
    template <class Function>
    static AutomationMember method(const char* name, std::initializer_list<const char*> arguments,
                                   Function function, const char* help) {
        return AutomationMember(name, help).withMethod(arguments, functionOf(function));
    }
    /// One that can only be read.
    template <class Getter>
    static AutomationMember property(const char* name, Getter getter, const char* help) {
        AutomationMember member(name, help);
        member.withMethod({}, functionOf(getter)).isProperty = true;
        return member;
    }
    template <class Getter, class Setter>
    static AutomationMember property(const char* name, Getter getter, Setter setter, const char* help) {
        AutomationMember member = property(name, getter, help);
        member.write = runOf(functionOf(setter));
        return member;
    }

    /// The same, but messages aren't suppressed while it runs, and the last one stays.
    AutomationMember keepingLastMessage() && {
        suppressesMessages = false;
        return std::move(*this);
    }

    /// The same for a method that answers an object later.
    AutomationMember answeringObject() && {
        results = {{"o", "result"}};
        return std::move(*this);
    }

    std::string name;
    std::string help;
    std::vector<platform::RemoteArgument> arguments;
    std::vector<platform::RemoteArgument> results;
    Run run; ///< reads a property
    Run write;
    bool isProperty = false;
    bool suppressesMessages = true;

  private:
    AutomationMember(const char* name, const char* help) : name(name), help(help) {}

    template <class Result, class... Parameters>
    static std::function<Result(Parameters...)> functionOf(Result (*function)(Parameters...)) {
        return function;
    }
    template <class Result, class Target, class... Parameters>
    static std::function<Result(Target&, Parameters...)> functionOf(
        Result (Target::*function)(Parameters...)) {
        return function;
    }
    template <class Result, class Target, class... Parameters>
    static std::function<Result(Target&, Parameters...)> functionOf(Result (Target::*function)(Parameters...)
                                                                        const) {
        return function;
    }

    template <class Result, class... Parameters>
    static Run runOf(std::function<Result(Parameters...)> function) {
        return
            [function = std::move(function)](AutomationCall& call) -> std::optional<platform::RemoteValues> {
                std::tuple parameters{call.take<Parameters>()...}; // braces keep their order
                if constexpr (std::is_void_v<Result>) {
                    std::apply(function, std::move(parameters));
                    if constexpr ((std::same_as<std::remove_cvref_t<Parameters>, AutomationAnswer> || ...))
                        return {};
                    return platform::RemoteValues();
                } else {
                    return platform::RemoteValues{call.give(std::apply(function, std::move(parameters)))};
                }
            };
    }

    /// As D-Bus writes it; null for what isn't the client's.
    template <class Parameter>
    static constexpr const char* typeOf() {
        using Type = std::remove_cvref_t<Parameter>;
        if constexpr (std::same_as<Type, Shell> || std::same_as<Type, AutomationCall> ||
                      std::same_as<Type, AutomationAnswer>)
            return nullptr;
        else if constexpr (std::derived_from<Type, AutomationObject>)
            return nullptr;
        else if constexpr (std::same_as<Type, quor::String>)
            return "s";
        else if constexpr (std::same_as<Type, bool>)
            return "b";
        else if constexpr (std::same_as<Type, int32_t>)
            return "i";
        else if constexpr (std::same_as<Type, uint32_t>)
            return "u";
        else if constexpr (std::same_as<Type, double>)
            return "d";
        else if constexpr (std::same_as<Type, quor::Variant>)
            return "v";
        else if constexpr (std::same_as<Type, AutomationOptions>)
            return "a{sv}";
        else if constexpr (AutomationObjectPointer<Type>)
            return "o";
    }

    template <class Result, class... Parameters>
    AutomationMember& withMethod(std::initializer_list<const char*> names,
                                 std::function<Result(Parameters...)> function) {
        auto argument = names.begin();
        for (const char* type : std::initializer_list<const char*>{typeOf<Parameters>()...})
            if (type) arguments.push_back({type, argument == names.end() ? "" : *argument++});
        if constexpr (!std::is_void_v<Result>) results.push_back({typeOf<Result>(), "result"});
        run = runOf(std::move(function));
        return *this;
    }
};

struct AutomationInterface {
    std::string name; ///< such as "QuorVarneth.IVarnJob"
    std::vector<AutomationMember> members;
};

/// "Release", which belongs to the interface of all that is made for a client.
AutomationMember releaseMember();

/// That of the program itself. Its members stand in tables beside their functions, one for each header here.
const AutomationInterface& applicationInterface();

/// All that clients can meet.
std::vector<const AutomationInterface*> automationInterfaces();
