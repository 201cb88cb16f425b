"""The message schema for the generators, as protobuf's own compiler has understood it."""
from google.protobuf import descriptor_pb2

FRAME_ID = 54321    # the option "msgid" in options.proto


def read(descriptors):
    """The files that hold messages of the game, from what protoc writes with --descriptor_set_out."""
    with open(descriptors, "rb") as file:
        files = descriptor_pb2.FileDescriptorSet.FromString(file.read()).file
    return [file for file in files if file.message_type and file.package == "varn.msg"]


def feature(file):
    """city.proto -> city"""
    return file.name.removesuffix(".proto")


def frame_id(message):
    """None for a record that only travels within others."""
    return next((option.data for option in message.options.UnknownFields() if option.field_number == FRAME_ID), None)
