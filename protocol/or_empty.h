#pragma once
#include "protocol/maybe.h"

namespace NetworkVeltrane {

// The record, or an empty one if the sender left it out.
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
