"""A client of the program, for the scripts of tests: they import all of this."""

import os
import sys
import time

import dbus

bus = dbus.SessionBus()


class Object:
    """Its methods are those of an object of the program; `get` and `put` reach its properties."""

    def __init__(self, path, interface):
        self.interface = "QuorVarneth." + interface
        self.proxy = bus.get_object("QuorVarneth.Application", path)

    def __getattr__(self, name):
        return self.proxy.get_dbus_method(name, self.interface)

    def get(self, name):
        return self.proxy.Get(self.interface, name, dbus_interface=dbus.PROPERTIES_IFACE)

    def put(self, name, value):
        self.proxy.Set(self.interface, name, value, dbus_interface=dbus.PROPERTIES_IFACE)


def failure(call, *arguments):
    """The name and the text of the error that the call ends with."""
    try:
        call(*arguments)
    except dbus.DBusException as error:
        return error.get_dbus_name() + ": " + error.get_dbus_message()
    return "no failure"


varneth = Object("/QuorVarneth/Application", "IVarnApplication")
