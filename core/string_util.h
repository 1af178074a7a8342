#pragma once
#include "engine/format.h"

class StringUtil {
 public:
  template <class A, class B>
  static std::string Append(const A& arg1, const B& arg2) {
    return engine::ToText(arg1) + engine::ToText(arg2);
  }
  template <class... Args>
  static std::string Format(std::string_view format, const Args&... args) {
    return engine::Format(format, args...);
  }
  static std::string Goods(int count) { return Format("{0:#,0}", count); }  // separates the thousands, as in "2,500"
  static std::string ChangePathDelimeter(std::string path);                 // replaces each \ and each // by /
};
