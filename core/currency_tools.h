#pragma once
#include "engine/device.h"

class CurrencyTools {
 public:
  static bool TryGetCurrencySymbol(const std::string& ISOCurrencySymbol, std::string& symbol) {
    symbol = engine::Device::CurrencySymbol(ISOCurrencySymbol);
    return !symbol.empty();
  }
};
