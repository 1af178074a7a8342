#pragma once
#include "ui/ui_popup_base.h"

enum class GameOptionTab { None, Game, Push, Auth };

class GameOption : public UIPopupBase {
 public:
  bool IsShow = false;

  static Ref<GameOption> ShowGameOptionUI(GameOptionTab);
  void RefreshUI() {}
  void ShowMessage(const std::string&, Action<>) {}
  void RecvCouponUseResult(int) {}
};
