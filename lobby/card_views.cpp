#include "lobby/card_views.h"

#include <cmath>

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "tables/text_tables.h"
#include "ui/tooltip_manager.h"
#include "ui/ui_manager.h"

COMPONENT(CardTooltip, Tooltip) {
  FIELDS(cardName, cardDec)
  OPTIONAL(cardGrade, cardType)
}
COMPONENT(CardInfoPopupSwipe, Component) {
  FIELDS(animationDuration, key1InTangent, key1OutTangent, key2InTangent, key2OutTangent, toggles)
}
COMPONENT(CardEffectItem, Component) { FIELDS(Name, GradeEffectValue, LevelEffectValue, BackBG) }
COMPONENT(CardSupportItem, Component) { FIELDS(card, name) }

// ---- the tooltip ----

static void ShowIcon(const Ref<Picture>& picture, const std::string& sprite) {
  if (!picture) return;
  picture->SetObjectActive(true);
  picture->sprite = sprite;
  picture->keepAspect = true;
}

// Ignores `pivot`: the tooltip keeps the pivot of its template.
void CardTooltip::SetToolTip(int id, Vector3 pos, SpriteAlignment /*pivot*/) {
  const auto card = User().GetCardDataInfo(id);
  if (!card) return;
  ShowIcon(cardGrade, card->RatingIcon_Path());
  ShowIcon(cardType, card->CardClassIcon_Path());
  AutoPos = false;
  cardDec->text = UIManager::GetCardSkillDescription(id, TBL::StatsKey(id, /*grade=*/1, card->Level));
  const auto row = TBL::CARDDATA_TABLE::FindById(id);
  cardName->text = row ? TBL::Text(row->CardName) : "";
  // The tooltip stays off the screen until the next frame. Only then is its size known, which affects its position.
  object().position = Vector3{100, 1'000'000'000, 0};
  SetObjectActive(true);
  CoroutineEx::StartNextUpdateCallback(*this, {this, [this, pos] {
    SetPos(pos);
    AutoPos = true;
    TooltipManager::Instance().CheckTooltipPos();
  }});
}

// ---- the pages of a card's description ----

// Rounds halves to the even neighbour: 0.5 becomes 0, and 1.5 becomes 2.
static int Rounded(float value) { return static_cast<int>(std::nearbyint(value)); }

void CardInfoPopupSwipe::OnCreated() {
  view_ = object().GetInChildren<ScrollView>();
  pages_ = view_ && view_->content ? view_->content->object().Get<Grid>() : nullptr;
}

void CardInfoPopupSwipe::OnFrame() {
  const engine::Rect area = object().rectangle()->rect();
  if (pages_ && (area.width != currentViewRect.x || area.height != currentViewRect.y)) UpdateView();
}

void CardInfoPopupSwipe::UpdateView() {
  const engine::Rect area = object().rectangle()->rect();
  currentViewRect = {area.width, area.height};
  const Vector2 cell = pages_->cell;
  pages_->left = pages_->right = static_cast<float>(Rounded((area.width - cell.x) * 0.5f));
  pages_->top = pages_->bottom = static_cast<float>(Rounded((area.height - cell.y) * 0.5f));
}

void CardInfoPopupSwipe::OnBeginDrag(const engine::PointerEvent& event) {
  isAnimating = false;
  last_movement_ = event.delta;
  if (view_) view_->OnBeginDrag(event);
}

void CardInfoPopupSwipe::OnDrag(const engine::PointerEvent& event) {
  last_movement_ = event.delta;
  if (view_) view_->OnDrag(event);
}

void CardInfoPopupSwipe::OnEndDrag(const engine::PointerEvent& event) {
  // A drag of less than half a page still turns the page if the pointer's last movement is at least this long.
  static constexpr float MinFlick = 4;  // pixels
  if (!view_ || !pages_) return;
  view_->OnEndDrag(event);
  view_->StopMoving();
  SceneObject& content = view_->content->object();
  const float page_distance = pages_->cell->x + pages_->spacing->x;
  if (page_distance <= 0) return;
  int index = Rounded(content.position->x / -page_distance);
  const bool is_flick = index == prevPageIndex && std::abs(last_movement_.x) >= MinFlick;
  if (is_flick) {
    // The content moves on as if the flick continued. The motion to the page begins from there.
    content.position = Vector3{content.position->x + last_movement_.x, content.position->y, 0};
    index += last_movement_.x < 0 ? 1 : -1;
  }
  const int last_index = std::max(static_cast<int>(content.children().size()) - 1, 0);
  StartMoveToPage(std::clamp(index, 0, last_index), page_distance);
}

void CardInfoPopupSwipe::StartMoveToPage(int index, float page_distance) {
  const Vector3 position = view_->content->object().position;
  prevPageIndex = index;
  initialPosition = {position.x, position.y};
  destPosition = {-page_distance * static_cast<float>(index), position.y};
  const auto now = static_cast<float>(engine::Clock::now);
  animationCurve = {
      .keys = {{now, 0, key1InTangent, key1OutTangent}, {now + animationDuration, 1, key2InTangent, key2OutTangent}},
      .smooth = true};
  isAnimating = true;
  SetCurrentPage(index);
}

void CardInfoPopupSwipe::OnLateFrame() {
  if (!isAnimating || !view_) return;
  const auto now = static_cast<float>(engine::Clock::now);
  isAnimating = now < animationCurve.keys.back().time;
  const Vector2 position =
      isAnimating ? initialPosition + (destPosition - initialPosition) * animationCurve.At(now) : destPosition;
  view_->content->object().position = Vector3{position.x, position.y, 0};
}

void CardInfoPopupSwipe::SetCurrentPage(int index) {
  if (index < 0 || index >= static_cast<int>(toggles.size())) return;
  const Ref<Toggle>& toggle = toggles[index];
  toggle->Set(true);
  engine::Input::Select(&toggle->object());
}

// ---- rows with effects and support cards ----

static constexpr Color Red{1, 0, 0, 1}, Orange{1, 156 / 255.f, 0, 1}, White{1, 1, 1, 1};
static constexpr Color LightBlue{109 / 255.f, 196 / 255.f, 1, 1};

void CardEffectItem::OnCreated() { LevelEffectValue->color = Red; }

void CardEffectItem::SetEffectItem(const std::string& name, const std::string& grade_value,
    const std::string& level_value, bool is_grade_value_orange) {
  Name->text = name;
  GradeEffectValue->color = is_grade_value_orange ? Orange : Red;
  GradeEffectValue->text = grade_value.empty() ? "0" : grade_value;
  LevelEffectValue->text = level_value;
  BackBG->color = level_value.empty() ? White : LightBlue;
  SetObjectActive(true);
}

void CardSupportItem::SetItem(const CardInfo& info) {
  card->SetCard(info, /*is_on_field=*/false, /*is_shown=*/true);
  const auto row = TBL::CARDDATA_TABLE::FindById(info.m_iCardID);
  name->text = row ? TBL::Text(row->CardName) : "";
  SetObjectActive(true);
}
