#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class NormalNewsUI;
struct GameNewsInfo;

// A row in the list of news.
class NormalNewsInfo : public Component {
 public:
  Ref<Picture> NewsTypeImage, NewMarkImage;
  Ref<Label> UpdateDateText, NewsTitleText;
  Shared<GameNewsInfo> NewsInfo;
  Ref<NormalNewsUI> NewsPopupUI;

  void RefreshNewsInfo(Shared<GameNewsInfo> news, Ref<NormalNewsUI> window);
  void ResetNewsInfo();
  void OnClickNewsInfo();
};
