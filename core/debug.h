#pragma once
#include "engine/device.h"

// Except for isDebugBuild, these functions do nothing, so don't call them. To log an error, use engine::LogError.
struct Debug {
  static bool isDebugBuild() { return engine::Device::development; }

  static void Log(const auto&...) {}
  static void LogParam(const auto&...) {}
  static void LogError(const auto&...) {}
  static void LogWarning(const auto&...) {}
  static void LogFormat(const auto&...) {}
  static void LogErrorFormat(const auto&...) {}
  static void LogWarningFormat(const auto&...) {}
  static void LogException(const auto&...) {}
  static void LogAssertion(const auto&...) {}
  static void LogAssertionFormat(const auto&...) {}
  static void Assert(const auto&...) {}
  static void AssertFormat(const auto&...) {}
  static void Break() {}
  static void DrawLine(const auto&...) {}
  static void DrawRay(const auto&...) {}
};
