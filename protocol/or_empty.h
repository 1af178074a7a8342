#pragma once
#include "protocol/maybe.h"

namespace NetworkVeltrane {

// Returns the record in `field`. If the message doesn't contain the record, returns one whose fields have their default
// values.
template <class T>
const T& OrEmpty(const Maybe<T>& field) {
  static const flatbuffers::DetachedBuffer empty = [] {
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(flatbuffers::Offset<T>(builder.EndTable(builder.StartTable())));
    return builder.Release();
  }();
  return field ? *field : *flatbuffers::GetRoot<T>(empty.data());
}

}  // namespace NetworkVeltrane
