#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Texture;

/// The role catalogue: how a role is shown, whether it can be possessed, and what it costs.
class RoleTypeSO : public DataAsset {
	DATA_ASSET(RoleTypeSO, DataAsset)

public:
	using RoleType = GameConstant::RoleType;
	/// How a role shows damage.
	CLASS_ENUM(BrokenType, Bleed, Breakdown, OilLeak, Zombie)
	struct RoleInfo {
		Asset<Texture> icon;
		RoleType roleType = RoleType::None;
		std::string roleTypeName; // for designers
		bool specialRole = false; // to be bought before it can be played
		bool isShowInShop = false;
		bool canPossess = false;
		int needCard = 0;
		BrokenType brokenType = BrokenType::Bleed;
		FIELDS(icon, roleType, roleTypeName, specialRole, isShowInShop, canPossess, needCard, brokenType)
	};

	std::vector<RoleInfo> RoleInfos;
	FIELDS(RoleInfos)

	static RoleTypeSO* Instance() { return &OneAsset<RoleTypeSO>("Config/RoleType/RoleTypeInfo"); }
	static std::string EnemyPath(const std::string& role) { return "Prefabs/AllItem/Enemy/Enemy_" + role; }
	static std::string RaceCarPath(const std::string& car) { return "Prefabs/AllItem/Enemy/Race/Enemy_" + car; }
	static std::string CardIconPath(RoleType role) { return "UI/Texture/UITexture/card/icon_in/" + ToText(role); }

	/// One with role None for a role that the catalogue doesn't know.
	const RoleInfo& GetRoleInfo(RoleType role) const;
	bool IsRoleUnlock(RoleType role) const;
	bool CanPossess(RoleType role) const { return GetRoleInfo(role).canPossess; }
	void UnlockRoleType(RoleType role);
	int GetUnlockCard(RoleType role) const { return GetRoleInfo(role).needCard; }
	BrokenType GetBrokenType(RoleType role) const { return GetRoleInfo(role).brokenType; }
	/// Path of the wound that goes on hurting.
	std::string GetBlood(RoleType role) const;
	std::string GetEnemyHitFeedback(RoleType role) const;
	std::string GetRoleName(RoleType role) const;
	/// By price.
	const std::vector<RoleInfo>& GetAllSpecialRoleInfos() const { return special_; }
	std::vector<RoleInfo> GetAllShopRoleInfos() const;
	bool HaveUnlockAnySpecialRoleType() const { return !unlockedSpecial_.empty(); }
	RoleType GetRandomUnlockSpecialRoleType() const;
	RoleType GetRandomUnlockPossessRoleType() const;

	void OnLoad() override;

private:
	std::vector<RoleInfo> special_;
	std::vector<RoleType> unlockedSpecial_;
};
