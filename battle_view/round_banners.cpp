#include "battle_view/round_banners.h"

#include <algorithm>

#include "battle_view/battle_ui.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"

COMPONENT(RoundNormal, Component) { FIELDS(RoundNumbers) }
COMPONENT(RoundResultEffect, Component) {
  FIELDS(PerfectEffectSoundID, VictoryEffectSoundID, DefeatEffectSoundID, CloseTime)
  OPTIONAL(PerfectEffectObject, VictoryEffectObject, DefeatEffectObject, WinEffect_1, WinEffect_2)
}
COMPONENT(UsedUtilCard, Component) { FIELDS(BackGroundImage, UtilCardImage, UseCount) }
COMPONENT(BattleMenu, Component) {
  FIELDS(MenuBg, Menu)
  OPTIONAL(battleUI)
  CALLS(MenuOpen, DragStart, SetSelect, DragEnd, CancelMenu, MenuClose)
}

void RoundNormal::SetRoundInfo(int round) {
  if (round <= 0 || RoundNumbers.size() < 2) return;
  const auto show_digit = [](Picture& picture, int digit) {
    picture.sprite = engine::Format("ImageResource/Round/Round_Font_0{0}", digit);
  };
  const bool has_two_digits = round >= 10;
  show_digit(*RoundNumbers[0], has_two_digits ? round / 10 : round);
  show_digit(*RoundNumbers[1], round % 10);
  RoundNumbers[1]->SetObjectActive(has_two_digits);
}

void RoundResultEffect::OnStart() {
  using enum RoundResultType;
  const bool has_no_effect = CurrentResultEffectType == None;
  CompleteEffect = FinishEffect = has_no_effect;
  const auto show_if_current = [this](RoundResultType type, const Ref<SceneObject>& picture, int sound) {
    const bool is_shown = CurrentResultEffectType == type;
    if (picture) picture->SetActive(is_shown);
    if (picture && is_shown && sound > 0) Sounds().PlaySound(sound);
  };
  show_if_current(Perfect, PerfectEffectObject, PerfectEffectSoundID);
  show_if_current(Victory, VictoryEffectObject, VictoryEffectSoundID);
  show_if_current(Defeat, DefeatEffectObject, DefeatEffectSoundID);
  if (IsDraw && DefeatEffectObject) DefeatEffectObject->Get<Label>()->text = TBL::Text("Records_Draw");
  for (const Ref<SceneObject>& effect : {WinEffect_1, WinEffect_2})
    if (effect) effect->SetActive(CurrentResultEffectType != Defeat);
  object().EachInChildren<TweenImageColor>([this](TweenImageColor& tween) { TweenImageColors.push_back(&tween); });
  object().EachInChildren<TweenScale>([this](TweenScale& tween) { TweenScales.push_back(&tween); });
}

static bool AnyPlaying(const auto& tweens) {
  const auto is_playing = [](const auto& tween) {
    return tween && tween->object().Shown() && tween->tw && tween->tw->IsPlaying();
  };
  return std::ranges::any_of(tweens, is_playing);
}

void RoundResultEffect::OnFrame() {
  if (CompleteEffect || FinishEffect || AnyPlaying(TweenImageColors) || AnyPlaying(TweenScales)) return;
  CompleteEffect = true;
  CoroutineEx::StartWaitThenCallback(*this, CloseTime, {this, [this] { FinishEffect = true; }});
}

static void ShowCount(UsedUtilCard& card) {
  card.UseCount->text = card.m_iUtilCardUseCount > 1 ? engine::ToText(card.m_iUtilCardUseCount) : "";
}

void UsedUtilCard::OnStart() {
  const auto card = TBL::CARDDATA_TABLE::FindById(m_iUtilCardID);
  if (!card || card->CardType != E_CARDTYPE::Util) return;
  if (const auto frame = TBL::RatingFrame(card->CardRating)) BackGroundImage->sprite = frame->CardRatingBG;
  UtilCardImage->sprite = TBL::CardPicture(m_iUtilCardID, TBL::CardPictureKind::Deck);
  ShowCount(*this);
}

void UsedUtilCard::IncreaseUtilCardUseCount() {
  ++m_iUtilCardUseCount;
  ShowCount(*this);
}

void BattleMenu::MenuOpen() {
  const Canvas& screen = *MenuBg->object().GetInParent<Canvas>();
  MenuBg->SetSize({AreaOf(screen.object()).width, MenuBg->rect().height});
}

void BattleMenu::DragEnd() {
  const SelectMenu chosen = Select;
  CancelMenu();
  if (chosen == SelectMenu::AddCard) battleUI->OnClickMyMenu_CardCreateButton();
  if (chosen == SelectMenu::Surrender) battleUI->OnClickExit();
}

void BattleMenu::CancelMenu() {
  MenuDrag = false;
  Select = SelectMenu::None;
  MenuClose();
}

void BattleMenu::MenuClose() {
  if (MenuDrag) return;
  MenuBg->SetObjectActive(false);
  Menu->SetActive(false);
}
