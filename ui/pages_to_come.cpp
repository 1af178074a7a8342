#include "ui/pages_to_come.h"

#include "core/prefab_const_data.h"
#include "lobby/panel_holder.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

COMPONENT(EventModePanel, Component) {}
COMPONENT(Maze, PageUI) {}
COMPONENT(SeasonPassUI, PageUI) {}
COMPONENT(ClassProgressUI, PageUI) {}
COMPONENT(CooperationUI, PageUI) {}
COMPONENT(Mastery, PageUI) {}
COMPONENT(BattleRecordUI, PageUI) {}
COMPONENT(AvatarUI, PageUI) {}
COMPONENT(RankingUI, PageUI) {}
COMPONENT(GuideMissionUI, PageUI) {}
COMPONENT(EventModeUI, PageUI) {}
COMPONENT(DeathMatchEventModeUI, PageUI) {}
COMPONENT(InviteFriendUI, PageUI) {}
COMPONENT(CardPackOpenPopup, PageUI) {}
COMPONENT(RewardUI, PageUI) {}
COMPONENT(CardLevelUpUI, PageUI) {}
COMPONENT(SeasonOpenPopup, PageUI) {}
COMPONENT(CreateNicknamePopup, UIPopupBase) {}
COMPONENT(NickNameChangePopup, UIPopupBase) {}
COMPONENT(DeckNameChangePopup, UIPopupBase) {}
COMPONENT(ProfilePopup, UIPopupBase) {}
COMPONENT(QuestUI, UIPopupBase) {}
COMPONENT(MailUI, UIPopupBase) {}
COMPONENT(GameOption, UIPopupBase) {}
COMPONENT(NewCardInfoPopup, UIPopupBase) { OPTIONAL(LevelupOnBtn) }
COMPONENT(ClassLevelUpPopup, UIPopupBase) {}
COMPONENT(CardPackPopup, UIPopupBase) {}

template <class Window>
static Ref<Window> Show(const std::string& name) {
  if (PrefabConstData::IsExistPrefabInfo(name))
    return UIPopupBase::ShowPopup<Window>(PrefabConstData::Find(name), POPUP_TYPE::Normal);
  engine::Log("there is no " + name + " yet");
  PopupManager::Instance().ShowTicker(TBL::Text("Lobby_PageSoon", "아직 준비 중이에요."));
  return nullptr;
}

Ref<CreateNicknamePopup> CreateNicknamePopup::ShowCreateNicknamePopup() {
  return Show<CreateNicknamePopup>("CreateNicknamePopup");
}
Ref<NickNameChangePopup> NickNameChangePopup::ShowNickNameChangePopup() {
  return Show<NickNameChangePopup>("NickNameChangePopup");
}
Ref<DeckNameChangePopup> DeckNameChangePopup::ShowDeckNameChangePopup(DeckType) {
  return Show<DeckNameChangePopup>("DeckNameChangePopup");
}
Ref<ProfilePopup> ProfilePopup::ShowProfilePopup(Shared<ProfileDataInfo>) { return Show<ProfilePopup>("ProfilePopup"); }
Ref<QuestUI> QuestUI::ShowQuestUIPopup() { return Show<QuestUI>("QuestUI"); }
Ref<MailUI> MailUI::ShowMailUI() { return Show<MailUI>("MailBox"); }
Ref<GameOption> GameOption::ShowGameOptionUI(GameOptionTab) { return Show<GameOption>("GameOption"); }
Ref<ClassLevelUpPopup> ClassLevelUpPopup::ShowClassLevelUpPopup(int) {
  return Show<ClassLevelUpPopup>("ClassLevelUpPopup");
}
Ref<CardPackPopup> CardPackPopup::ShowCardPackPopup(Ref<LobbyCardPackSlot>) {
  return Show<CardPackPopup>("CardPackPopup");
}
Ref<CardPackPopup> CardPackPopup::GetPopup() {
  return PrefabConstData::IsExistPrefabInfo("CardPackPopup")
             ? UIPopupBase::GetPopup<CardPackPopup>(PrefabConstData::Find("CardPackPopup"))
             : nullptr;
}

void SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType, bool, Action<> ok) {
  const Ref<PanelHolder> lobby = UIManager::Instance().LobbyUIPanelHolder;
  if (!lobby) return;
  lobby->CloseEtcLobbyUI();
  lobby->OnClick(PanelHolder::Shop);
  ok();
}
