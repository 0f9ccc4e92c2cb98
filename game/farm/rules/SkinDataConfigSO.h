#pragma once
#include "engine/core/Assets.h"
#include "game/data/tables/StringTemplate.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/ItemTag.h"
#include "game/store/rules/IapManager.h"

ENUM(SkinType, Slime, Wing)
/// How a skin is won.
ENUM(SkinUnlockType, IAP, Builder, Gotcha, None)

/// The special slime skins and the wings. Slime skins 1 to `LastBredSkin` are the looks of the slimes' levels and stand in no
/// catalogue.
class SkinDataConfigSO : public DataAsset {
	DATA_ASSET(SkinDataConfigSO, DataAsset)

public:
	struct SkinData {
		SkinType skinType = SkinType::Slime;
		int skinId = 0; // slime skins from 101, wings from 1; 0 is none
		int maxLevel = 1;
		ItemTag damageTag = ItemTag::None; // what its hits are like
		bool tester = false, elder = false, activity = false, signin = false; // badge of its gift look
		SkinUnlockType unlockType = SkinUnlockType::None;
		BuilderItemType unlockBuilderType = BuilderItemType::None; // for Builder
		VipType unlockVipType = VipType::automerge; // for IAP
		FIELDS(
		    skinType, skinId, maxLevel, damageTag, tester, elder, activity, signin, unlockType, unlockBuilderType, unlockVipType)
	};
	struct SkinLevelUpData {
		GameConstant::ResType resType = GameConstant::ResType::Sugar;
		int resCount = 0;
		FIELDS(resType, resCount)
	};

	static constexpr int LastBredSkin = 30;
	static SkinDataConfigSO* Instance();

	std::vector<SkinData> skinDatas; // as the wardrobe shows them
	std::vector<SkinLevelUpData> skinLevelUpDatas; // entry L leads from level L to L + 1; the first is unused
	std::vector<float> vipSkinDamageBonus; // from level 1 on; 0.15 is 15 %
	FIELDS(skinDatas, skinLevelUpDatas, vipSkinDamageBonus)

	static std::string WingIconPath(int wingNo) { return "UI/Texture/UITexture/hecheng/wing/icon_wing" + std::to_string(wingNo); }
	/// The skin, or one with `skinId` 0.
	SkinData GetSkinData(SkinType skinType, int skinId) const;
	/// Gives the player what a construction item or a purchase unlocks.
	void UnlockSkinByBuilderKey(BuilderItemType builderItemType) const;
	void UnlockSkinByIap(VipType vipType) const;
	/// Gives the player the skins whose purchase he owns by now.
	void OnIapStatusChanged() const;
	/// Giving one twice would count twice for the achievements.
	static void GiveUnlessOwned(const SkinData& skin);
	float GetVipSkinDamageBonus(int level) const;
	std::string GetVipSkinDamageBonusStr(int level) const;
	static std::string NameOf(SkinType skinType, int skinId) {
		return StringTemplate::TextOf((skinType == SkinType::Wing ? "wingName" : "slimeName") + std::to_string(skinId));
	}
	static std::string IconOf(SkinType skinType, int skinId);
	/// What wearing it brings at this level.
	std::string DescriptionOf(SkinType skinType, int skinId, int level) const;

	void OnLoad() override;

private:
	bool listens_ = false; // to purchases
};

/// The levels to which the player raised skins and wings.
struct SkinGameData : GameDataBase<SkinGameData> {
	static constexpr const char* Key = "SkinGameData";

	struct SkinData {
		SkinType skinType = SkinType::Slime;
		int skinId = 0, skinLevel = 1;
		FIELDS(skinType, skinId, skinLevel)
	};
	std::vector<SkinData> skinDataList;
	FIELDS(skinDataList)

	/// 1 until it is raised.
	int GetSkinLevel(SkinType skinType, int skinId) const;
	void SetSkinLevel(SkinType skinType, int skinId, int level);
};
