/*
 * Registers the component classes, switches components on and off, and turns calls written in data
 * into operations on components. AddType fills the registry, which FindType searches by name.
 * Value<Calls>::Read splits a text like "Door:Open(2)" into target, operation and argument, and
 * Invoke later looks the operation up by the target's class and runs it.
 */
#include "engine/core/Component.h"

#include <deque>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "engine/core/NumberIn.h"
#include "engine/core/World.h"

namespace {
// Filled before main() begins and only read afterwards.
struct Registry {
	// A deque, because list, byName and the types themselves keep pointers to its elements, and
	// adding at the end doesn't move them.
	std::deque<TypeInfo> types;
	std::vector<const TypeInfo*> list;
	std::unordered_map<std::string_view, const TypeInfo*> byName;
};
Registry& TheRegistry() {
	static Registry registry;
	return registry;
}
} // namespace

const TypeInfo& AddType(TypeInfo type) {
	Registry& r = TheRegistry();
	type.index = int(r.types.size());
	if (type.base) {
		type.depth = type.base->depth + 1;
		type.line = type.base->line;
	}
	TypeInfo& t = r.types.emplace_back(std::move(type));
	// The line holds the ancestors by depth and then the type itself: a class right under
	// Component has Component at 0 and itself at 1. The base must therefore be registered first.
	t.line.at(size_t(t.depth)) = &t;
	// The type's index goes into its own family and into that of each ancestor, so a family covers
	// a class with its descendants.
	for (const TypeInfo* base = &t; base; base = base->base) base->family.push_back(size_t(t.index));
	r.list.push_back(&t);
	if (!r.byName.emplace(t.name, &t).second) LogError(std::string("two component classes are called ") + t.name);
	return t;
}
const TypeInfo* FindType(std::string_view name) {
	auto& names = TheRegistry().byName;
	auto it = names.find(name);
	return it == names.end() ? nullptr : it->second;
}
const std::vector<const TypeInfo*>& AllTypes() { return TheRegistry().list; }

const OperationInfo* TypeInfo::FindOperation(std::string_view wanted) const {
	for (size_t i = operations.size(); i-- > 0;) // a derived class's own come last and win
		if (operations[i].name == wanted) return &operations[i];
	return nullptr;
}

const TypeInfo& Component::StaticType() {
	static const TypeInfo& type = AddType({"Component", nullptr, nullptr, 0, nullptr, {}});
	return type;
}
void Component::SetEnabled(bool enabled) {
	if (enabled_ == enabled) return;
	enabled_ = enabled;
	if (!object || !object->IsActive()) return;
	if (enabled) {
		// Before it is created only the flag changes; the same goes for a component on an inactive
		// object.
		if (created_) world->SwitchOn(*this);
	} else {
		world->SwitchOff(*this);
	}
}
TaskHandle Component::Run(Task task) {
	hasTasks_ = true;
	return world->tasks.Start(this, std::move(task));
}
void Component::Stop(TaskHandle task) { world->tasks.Stop(task); }
void Component::StopAllTasks() { world->tasks.StopAllOf(this); }

void Calls::Invoke(const Argument& with) const {
	auto now = calls; // a call may change the list, or end its owner
	for (const Call& c : now)
		if (Component* target = c.target)
			if (auto* op = target->Type().FindOperation(c.operation)) op->call(*target, c.given ? c.argument : with);
}

std::string TextOf(const Argument& argument) {
	if (auto text = std::get_if<std::string>(&argument)) return *text;
	if (auto truth = std::get_if<bool>(&argument)) return *truth ? "true" : "false";
	auto number = std::get_if<double>(&argument);
	return number ? Json(*number == std::floor(*number) ? Json((long long)(*number)) : Json(*number)).dump() : "";
}

// Cuts the argument off the call: "Door:Open(2)" leaves "Door:Open" and the number 2. Without a
// bracket pair at the end it answers false and changes neither. What is no truth value or number
// stays text.
bool SplitCall(std::string& call, Argument& argument) {
	size_t open = call.find('(');
	if (open == call.npos || call.back() != ')') return false;
	std::string text = call.substr(open + 1, call.size() - open - 2);
	call.resize(open);
	auto number = NumberIn<double>(text);
	if (text == "true" || text == "false")
		argument = text == "true";
	else if (number)
		argument = *number;
	else
		argument = text;
	return true;
}

void Value<Calls>::Read(Calls& v, const Json& j, Loading& in) {
	auto texts = j.is_string() ? Json::array({j}) : j;
	if (!texts.is_array()) return in.Fault("expected a list of calls like \"Door:Open\"");
	// Sized at once, because the callbacks below keep pointers to the elements, which growing
	// would move.
	v.calls = std::vector<Calls::Call>(texts.size());
	for (size_t i = 0; i < texts.size(); i++) {
		std::string text = texts[i].is_string() ? texts[i].get<std::string>() : "";
		Calls::Call* call = &v.calls[i];
		// Comes before the search for the colon, so that a colon inside the argument doesn't split
		// the path.
		call->given = SplitCall(text, call->argument);
		size_t colon = text.rfind(':');
		if (colon == text.npos) {
			in.Fault("expected a call like \"Door:Open\", found " + texts[i].dump());
			continue;
		}
		std::string path = colon ? text.substr(0, colon) : ".";
		call->operation = text.substr(colon + 1);
		// "Door:Hinge.Open" asks for Open on a component whose class is exactly Hinge; a class
		// derived from it is turned down below.
		if (size_t dot = call->operation.find('.'); dot != text.npos) {
			call->type = call->operation.substr(0, dot);
			call->operation.erase(0, dot + 1);
		}
		in.Find(path + ":" + call->operation, [call, &in](Object* found) {
			auto* c = dynamic_cast<Component*>(found);
			if (!c || (!call->type.empty() && call->type != c->Type().name)) return false;
			const OperationInfo* operation = c->Type().FindOperation(call->operation);
			if (!operation) return false;
			call->target = c;
			// A wrong argument is reported, but the target stays set and the search ends, since
			// the operation itself was found.
			if (std::string wanted = call->given ? operation->wants(call->argument) : ""; !wanted.empty())
				in.Fault(call->operation + " takes " + wanted + ", found '" + TextOf(call->argument) + "'");
			return true;
		});
	}
}
void Value<Calls>::Write(const Calls& v, Json& j) {
	j = Json::array();
	for (auto& c : v.calls) j.push_back((c.target ? c.target->object->Path() : "") + ":" + c.operation);
}
void Value<Calls>::Remap(Calls& v, const CloneMap& map) {
	// Calls to something that was cloned along move to its copy; those to anything else keep their
	// target.
	for (auto& c : v.calls)
		if (Component* target = c.target)
			if (Object* copy = map.CopyOf(target)) c.target = static_cast<Component*>(copy);
}
