#pragma once

#include <functional>
#include <tuple>

#include "app/automation/automation_call.h"
#include "devices/driver_factory.h"

class AutomationServer;
struct AutomationInterface;
struct Shell;

/// An object whose members clients call. An object that was made for one client is deleted when the client
/// leaves the bus, or calls "Release".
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

/// A client's call of a member. Converts the arguments for the member's function, and its result for the
/// client.
class AutomationCall {
  public:
    AutomationCall(AutomationServer& server, std::shared_ptr<AutomationObject> target,
                   platform::RemoteCall call)
        : server(server), target(std::move(target)), call(std::move(call)) {}

    /// Returns the value for the function's next parameter: a part of the program, or else the client's next
    /// argument.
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

    /// Deletes the called object.
    void releaseTarget() const;
    /// The display that this client has selected; null before it selects one.
    Display::DriverFactoryPtr& selectedDisplay() const;

  private:
    /// Throws NoObject when the main window is gone.
    Shell& shell() const;
    /// Returns null for "/" and for an object that has been deleted.
    std::shared_ptr<AutomationObject> find(const std::string& path) const;
    /// Makes an object available to the client and returns its path; "/" for null.
    std::string offer(const std::shared_ptr<AutomationObject>& object) const;

    AutomationServer& server;
    const std::shared_ptr<AutomationObject> target;
    const platform::RemoteCall call;
    size_t next = 0;
};

/// A method or a property that clients see.
///
/// A member is made from a function, which throws when it fails. Clients see the function's parameters,
/// except for those that `AutomationCall::take` provides itself.
class AutomationMember {
  public:
    /// Runs the function and returns its results; nothing when they are sent later.
    using Run = std::function<std::optional<platform::RemoteValues>(AutomationCall&)>;

    /// Makes a method. `arguments` are the names of the client's arguments.
    template <class Function>
    static AutomationMember method(const char* name, std::initializer_list<const char*> arguments,
                                   Function function, const char* help) {
        return AutomationMember(name, help).withMethod(arguments, functionOf(function));
    }
    /// Makes a property that can only be read.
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

    /// Calls of this member keep the last suppressed message, and can show messages.
    AutomationMember keepingLastMessage() && {
        suppressesMessages = false;
        return std::move(*this);
    }

    /// Declares that the result of this method is an object, which is sent later.
    AutomationMember answeringObject() && {
        results = {{"o", "result"}};
        return std::move(*this);
    }

    std::string name;
    std::string help;
    std::vector<platform::RemoteArgument> arguments;
    std::vector<platform::RemoteArgument> results;
    Run run; ///< reads the value if this is a property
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
                std::tuple parameters{call.take<Parameters>()...}; // braces evaluate them in their order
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

    /// Returns the type as D-Bus writes it; null for a parameter that the client doesn't give.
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

/// Returns the method "Release", which all objects that are made for a client have.
AutomationMember releaseMember();

/// Returns the interface of the program itself.
const AutomationInterface& applicationInterface();

/// Returns the interfaces of all objects that clients can call.
std::vector<const AutomationInterface*> automationInterfaces();
