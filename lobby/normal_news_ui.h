#pragma once
#include "ui/ui_popup_base.h"

class NormalNewsInfo;
struct GameNewsInfo;

// The list of news about the game. When the player selects a row, a panel shows the full text of this news item.
class NormalNewsUI : public UIPopupBase {
 public:
  Ref<SceneObject> Content;  // parent of the rows
  Ref<SceneObject> NewsInfoObject;
  Ref<Label> NewsInfo_TitleText, NewsInfo_InfoText;
  Ref<Button> NewsInfo_GotoLinkBtn;
  Ref<Label> NewsInfo_GotoLinkBtnText;
  List<Ref<NormalNewsInfo>> NormalNewsList;  // all rows; unused rows are hidden
  Shared<GameNewsInfo> CurShowNewsInfo;      // the news item in the panel, or null

  static Ref<NormalNewsUI> ShowNormalNewsUI();
  void SetPopup() { Refresh(); }
  void Refresh();
  void ResetUI();
  void ShowNormalNewsInfo(Shared<GameNewsInfo> news);
  void CloseNewsInfo();
  void OnClickNewsInfoClose() { CloseNewsInfo(); }
  void OnClickNewsInfoGotoLink();
  void OnClick_Close() override;
  void OnEscape() override;
};
