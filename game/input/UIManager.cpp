#include "game/input/UIManager.h"

#include <algorithm>

REGISTER_COMPONENT(UISortOrder)
REGISTER_COMPONENT(UIManager)

int UISortOrder::Of(const SceneObject* object) {
	auto* panel = object->GetInParents<UISortOrder>();
	return panel ? panel->sortOrder : 0;
}
void UISortOrder::OnEnable() {
	if (auto* all = UIManager::Instance()) all->AddSortOrder(this);
}
void UISortOrder::OnDisable() {
	if (auto* all = UIManager::Instance()) all->RemoveSortOrder(this);
}

int UIManager::TopOrder() {
	auto* all = Instance();
	return all ? all->topOrder_ : 0;
}
void UIManager::AddSortOrder(UISortOrder* panel) {
	sortOrders_.push_back(panel);
	Run(ResortLater());
}
void UIManager::RemoveSortOrder(UISortOrder* panel) {
	auto it = std::find(sortOrders_.begin(), sortOrders_.end(), panel);
	if (it != sortOrders_.end()) sortOrders_.erase(it);
	Run(ResortLater());
}
Task UIManager::ResortLater() {
	co_await NextFrame();
	ResortOrder();
}
void UIManager::ResortOrder() {
	std::erase_if(sortOrders_, [](auto& s) { return !s; });
	int top = sortOrders_.empty() ? 0 : sortOrders_.front()->sortOrder;
	for (auto& s : sortOrders_) top = std::max(top, s->sortOrder);
	if (std::exchange(topOrder_, top) != top) OnSortOrderChange();
}
