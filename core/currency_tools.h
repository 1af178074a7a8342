#pragma once
#include "engine/device.h"

class CurrencyTools {
 public:
  static bool TryGetCurrencySymbol(const std::string& currency_code, std::string& symbol) {
    symbol = engine::Device::CurrencySymbol(currency_code);
    return !symbol.empty();
  }
};
