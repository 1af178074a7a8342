#include "tables/skill_tables.h"

#include "tables/table_fields.h"

TABLE(SKILLDATA, SkillID, UseType, TargetRangeType, TargetType, TeamType, SkillType, ApplyValue, ProjectTileType,
    SkillName, Infotype, ActionType, TargetStateCheckType, SkillCancelCheckTime, DotPlayTime, DotActionTime, MyBuffList,
    TargetBuffList, SkillStartActionList, SkillActiveActionList)
TABLE(BUFFDATA, ID, BuffType, BuffApplyType, ApplyValue, ApplyValue2, BuffEffectRangeType, BuffEffectTeamType,
    ApplyActionList, ExpiredActionList, BuffName, BuffDesc, ValueType, BuffIconPath, UIShowType, ActionType,
    ReiterationType, ReiterationLimitCount, DurationTime, DotActionTime, ApplyEffectID, CharacterDummyPos,
    TargetBuffList)
TABLE(BUFF_EFFECT_PREFAB, ID, BuffPrefabPath)
TABLE(ACTIONDATA, ID, ActionType, TargetRangeType, TeamType, Condition, ActionValue, ActionID)
