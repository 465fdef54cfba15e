/*
 * Gives hot classes entries in the host's type table, and hot objects a C++ side that the host can
 * hold. Mention and Describe tie a class to an entry of the leased catalogue, and Describe also
 * has its members filled in, through a queue. Meet makes the one Instance of an object at its
 * first crossing, with the adaptors and forwarders that FacetsOf picks for its class; HostSide
 * chooses among their faces, and Behind leads back to the object. SetAssembly has to come before
 * the first class is mentioned, and a newly registered adaptor counts only for objects not yet
 * met.
 */
#include "engine/hot/border/guests.h"

#include <algorithm>

#include "engine/files/digest.h"
#include "engine/hot/border/guests/describe.h"
#include "engine/hot/border/guests/instance.h"
#include "engine/hot/border/guests/ownership.h"
#include "engine/hot/runtime.h"
#include "engine/hot/scene_adaptors.h"
#include "engine/scene/destructions.h"
#include "engine/scene/hot_code.h"

namespace Engine::Hot {
namespace {

/// Members of a generic class can name ever larger instances of it. So many get members at one go.
constexpr int kMostInstances = 1000;

}  // namespace

// The face made here names no engine object, so As returns a value that shares ownership of the
// instance.
Value Instance::Itself() const { return As({type, const_cast<Instance*>(this)}); }

Value Instance::As(const Face& face) const {
  Value value;
  // A face of the scene, or one whose engine object is gone, goes out as a handle, which doesn't
  // own it. Otherwise, and during the last callback, the value shares ownership: it points at the
  // face but counts on the instance's owner.
  const bool isDestroyed = face.engineObject && !face.engineObject->object;
  if ((face.isOfScene || isDestroyed) && !isInLastCallback) value.SetHandle(*face.type, face.engineObject);
  else value.SetShared(*face.type, std::shared_ptr<void>(self.lock(), face.whole));
  return value;
}

// A host class that a hot class derives from is no part of the Instance in memory, so a cast to it
// can't be a fixed offset. Each face is asked in turn and the first that can be cast wins; null
// means that none stands for the type.
void* Instance::Facet(void* instance, const TypeInfo& type) {
  if (!instance) return nullptr;
  for (const Face& face : static_cast<Instance*>(instance)->faces) {
    if (void* part = face.type->Cast(face.whole, type)) return part;
  }
  return nullptr;
}

Object& Instance::Target() const {
  // The instance can outlive its object, so the object is looked up anew for each use.
  Object* object = runtime->heap->ObjectOf(*this);
  if (!object) throw ObjectDisposedException("The object has been collected.");
  return *object;
}

Instance* InstanceIn(const Value& value) {
  if (!value) return nullptr;
  const TypeInfo& type = *value.Type();
  // A value of a described type points at an Instance, unless the type is an enum. Of the host's
  // own types, only a polymorphic one that implements IStandIn can lead to one.
  if (DescriptionOf(type)) return type.IsEnum() ? nullptr : static_cast<Instance*>(value.Instance());
  void* standIn = type.isPolymorphic ? type.Cast(value.Instance(), TypeOf<IStandIn>()) : nullptr;
  return standIn ? static_cast<Instance*>(static_cast<IStandIn*>(standIn)->Original().Instance()) : nullptr;
}

Guests::Guests(Runtime& runtime)
    : _runtime(runtime),
      _adaptors{AdaptorKind::Of<ComponentAdaptor<>, Component>(), AdaptorKind::Of<DataAssetAdaptor<>, DataAsset>(),
                AdaptorKind::Of<CustomWaitAdaptor, CustomWait>()} {
  // RegisterAdaptor replaces a stopgap that adapts the same type, where it would refuse to replace
  // another kind.
  for (AdaptorKind& kind : _adaptors) kind.isStopgap = true;
  std::ranges::copy(CommonAdaptor::All(), std::back_inserter(_adaptors));
}

std::vector<AdaptorKind>& CommonAdaptor::All() {
  // Made on first use and never destroyed, so the list can be used from static initialisers and
  // destructors in whatever order they run.
  static auto& all = *new std::vector<AdaptorKind>();
  return all;
}

Guests::~Guests() {
  if (_catalogue) _catalogue->Return();
}

void Guests::SetAssembly(std::string_view bytes) {
  // The digest is the key to the entries: the very same bytes lead to those that an earlier domain
  // has given back.
  const Bytes digest = Digest::Of(Digest::Kind::Sha256, {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
  _catalogue = &Catalogue::Lease(std::string(ViewOf(digest)), _runtime.loader->Guest()->Name(), _runtime);
}

const TypeInfo& Guests::Mention(Class& type) {
  if (auto known = _descriptions.find(&type); known != _descriptions.end()) return known->second->info;
  if (!_catalogue) throw InvalidOperationException("The domain has no assembly.");
  Description& description = _catalogue->Bind(type);
  // Entered before Outline, which can ask for further classes: if one of them leads back here, the
  // lookup above finds it.
  _descriptions.emplace(&type, &description);
  Outline(_runtime, description);
  return description.info;
}

const TypeInfo& Guests::Describe(Class& type) {
  Description& description = *DescriptionOf(Mention(type));
  // Marked before the work is done, so that a class which turns up again while it waits isn't
  // queued twice.
  if (std::exchange(description.isAskedFor, true)) return description.info;

  // Classes name each other in circles and in long chains: only the outermost call works, on one after the other.
  _unfinished.push_back(&description);
  // A nested call returns an entry that may have no members yet, but its address is final, which
  // is all that the caller needs to refer to it.
  if (_unfinished.size() > 1) return description.info;
  // The entry being worked on stays at the front until AddMembers is done, so a nested call sees
  // more than one in the queue and leaves it at that. Classes without type arguments aren't
  // counted. The 1001st generic instance is unmarked instead of filled, so a later Describe can
  // take it up again.
  for (int instances = 0; !_unfinished.empty(); _unfinished.pop_front()) {
    Description& next = *_unfinished.front();
    if (next.type->arguments.empty() || ++instances <= kMostInstances) AddMembers(_runtime, next);
    else next.isAskedFor = false;
  }
  return description.info;
}

Class* Guests::ClassBehind(const TypeInfo& type) {
  const Description* description = DescriptionOf(type);
  // The type in an entry of another catalogue is under another domain's lock, so it isn't read.
  return description && description->catalogue == _catalogue ? description->type : nullptr;
}

// Without a particular wish the instance's main side goes out, and for a described class the
// instance itself. Otherwise the first face that fits wins, and after the faces the error that the
// host's constructor made. What remains fails in one of two ways: as an invalid cast if the class
// isn't a wanted one at all, or as not supported if it is one but nothing in C++ stands for it.
Value Guests::HostSide(Object& object, const TypeInfo* wanted) {
  const std::shared_ptr<Instance> instance = Meet(object);
  if (!wanted || wanted->kind == TypeKind::Object) return instance->HostSide();
  if (DescriptionOf(*wanted)) return instance->Itself();
  for (const Instance::Face& face : instance->faces) {
    if (wanted->Accepts(*face.type)) return instance->As(face);
  }
  if (const Value error = instance->hostError; error && wanted->Accepts(*error.Type())) return error;
  if (!wanted->Accepts(*instance->type)) Engine::Detail::ThrowInvalidCast(instance->Itself(), *wanted);
  throw NotSupportedException(fmt::format(
      "The host can't take {} as {}: no adaptor is registered for that.", object.type->fullName, wanted->FullName()));
}

Value Guests::InstanceOf(Object& object) { return Meet(object)->Itself(); }

ErrorPtr& Guests::HostErrorOf(Object& exception) { return Meet(exception)->hostError; }

Object* Guests::Behind(const Value& value) {
  const Instance* instance = InstanceIn(value);
  if (!instance) return nullptr;
  // Target throws if the object has been collected, so a null result doesn't stand for that case.
  if (instance->runtime.get() == &_runtime) return &instance->Target();
  // This domain has taken over the entry of the object's class, so without this check the object would pass for one of
  // this domain.
  if (ClassBehind(*value.Type()))
    throw ObjectDisposedException("The object is one of a domain that has been disposed.");
  return nullptr;
}

void Guests::RegisterAdaptor(AdaptorKind kind) {
  // The kinds are all checked before one is dropped, so a refused registration changes nothing.
  for (const AdaptorKind& other : _adaptors) {
    const auto both = std::ranges::find_first_of(kind.adapted, other.adapted);
    if (both != kind.adapted.end() && !other.isStopgap)
      throw InvalidOperationException(fmt::format("{} has an adaptor already.", (*both)->FullName()));
  }
  std::erase_if(_adaptors, [&](const AdaptorKind& other) {
    return std::ranges::find_first_of(kind.adapted, other.adapted) != kind.adapted.end();
  });
  _adaptors.push_back(std::move(kind));
  // The cached facets point at elements of _adaptors, which may have gone or moved just now.
  _facets.clear();
}

std::vector<Class*> Guests::BasesOutsideOf(Class& type) {
  std::vector<Class*> bases;
  // An object of the library, such as a list's enumerator, has faces of its own.
  Class* base = type.origin == Origin::Guest ? &type : nullptr;
  while (base && base->origin == Origin::Guest) base = base->Base();
  if (base) bases.push_back(base);
  for (Class* interface : type.Interfaces()) {
    if (interface->origin != Origin::Guest && !(base && interface->Accepts(*base))) bases.push_back(interface);
  }
  return bases;
}

std::vector<const TypeInfo*> Guests::BasesWithoutFacet(Class& type) {
  std::vector<const TypeInfo*> found;
  const Facets& facets = FacetsOf(type);
  for (Class* base : BasesOutsideOf(type)) {
    const TypeInfo* entry = base->origin == Origin::Host ? _runtime.border->EntryOf(*base) : nullptr;
    auto isOne = [&](const TypeInfo* adapted) { return entry->Accepts(*adapted); };
    auto makesOne = [&](const AdaptorKind* kind) { return std::ranges::any_of(kind->adapted, isOne); };
    // A base is covered if a chosen interface, an adapted type or a base found earlier is that
    // type or derives from it. Error classes are left out, for HostSide can fall back on hostError
    // for them.
    if (entry && !TypeOf<Exception>().Accepts(*entry) && std::ranges::none_of(facets.interfaces, isOne) &&
        std::ranges::none_of(facets.adaptors, makesOne) && std::ranges::none_of(found, isOne))
      found.push_back(entry);
  }
  return found;
}

void Guests::Keep(std::shared_ptr<Engine::Object> made) {
  _runtime.guest->Own(made.get());
  // The function does nothing; its capture is what holds the object. The pointer is moved only
  // here because the lines before still read it.
  if (IsOfScene(*made)) Destructions::Add([made = std::move(made)] {});
}

std::shared_ptr<Instance> Guests::Meet(Object& object) {
  // The instance attached at the end is found here the next time, so an object gets its adaptors
  // only once.
  if (auto peer = _runtime.heap->PeerOf(object)) {
    if (auto known = std::dynamic_pointer_cast<Instance>(peer)) return known;
    throw InvalidCastException(fmt::format("{} is no class of hot code.", object.type->fullName));
  }
  const TypeInfo& type = Describe(*object.type);
  const Facets facets = FacetsOf(*object.type);
  std::vector<std::shared_ptr<Adaptor>> adaptors;
  for (const AdaptorKind* kind : facets.adaptors) adaptors.push_back(kind->make());

  std::shared_ptr<Instance> instance;
  // With adaptors, the first one owns the instance, and the shared pointer counts on that adaptor
  // while pointing at the instance, so both live equally long. The instance in turn holds the
  // further adaptors.
  if (adaptors.empty()) {
    instance = std::make_shared<Instance>();
  } else {
    adaptors[0]->_owned = std::make_unique<Instance>();
    instance = {adaptors[0], adaptors[0]->_owned.get()};
    instance->further.assign(adaptors.begin() + 1, adaptors.end());
  }
  instance->runtime = _runtime.shared_from_this();
  // As locks this to share ownership, so it has to be set before the instance gives out values.
  instance->self = instance;
  instance->type = &type;
  for (const auto& adaptor : adaptors) {
    adaptor->_instance = instance.get();
    const auto engineObject = std::dynamic_pointer_cast<Engine::Object>(adaptor);
    // The cast to void gives the address of the whole adaptor, to go with the type entry beside
    // it.
    instance->faces.push_back({&Types::Of(*adaptor), dynamic_cast<void*>(adaptor.get()),
                               Ref(engineObject.get()).Handle(), engineObject && IsOfScene(*engineObject)});
    if (engineObject) Keep(engineObject);
  }
  // Among several adaptors the first is the main one only if it is an engine object; two adaptors
  // for plain interfaces leave the object without a main face.
  instance->hasMainFace = !adaptors.empty() && (adaptors.size() == 1 || instance->faces[0].engineObject);
  for (const TypeInfo* interface : facets.interfaces) {
    const auto& forwarder = instance->further.emplace_back(interface->implement(*instance));
    instance->faces.push_back({&Types::Of(*forwarder), dynamic_cast<void*>(forwarder.get()), nullptr});
  }
  _runtime.heap->Attach(object, instance);
  return instance;
}

const Guests::Facets& Guests::FacetsOf(Class& type) {
  if (auto known = _facets.find(&type); known != _facets.end()) return known->second;

  struct Fit {
    const TypeInfo* adapted;
    const AdaptorKind* kind;  // null for an interface that needs none
  };
  std::vector<Fit> fits;
  for (const AdaptorKind& kind : _adaptors) {
    for (const TypeInfo* adapted : kind.adapted) {
      if (_runtime.border->ClassOf(*adapted).Accepts(type)) fits.push_back({adapted, &kind});
    }
  }
  // The adaptors' fits are in by now, so an interface that has an adaptor isn't implemented by the
  // type table as well.
  for (Class* base : BasesOutsideOf(type)) {
    const TypeInfo* entry = base->IsInterface() ? _runtime.border->EntryOf(*base) : nullptr;
    if (entry && entry->implement && !std::ranges::count(fits, entry, &Fit::adapted)) fits.push_back({entry, nullptr});
  }

  Facets facets;
  for (const Fit& fit : fits) {
    // A fit gives way to one of a more derived type: with adaptors for Component and for a class
    // derived from it, an object of the latter gets only the second. A kind that fits through
    // several types is taken once.
    auto extends = [&](const Fit& other) {
      return other.adapted != fit.adapted && fit.adapted->Accepts(*other.adapted);
    };
    if (std::ranges::any_of(fits, extends) || std::ranges::count(facets.adaptors, fit.kind)) continue;
    // An adaptor for a class goes to the front, because Meet lets the first one own the instance
    // and HostSide tries the faces in order.
    if (!fit.kind) facets.interfaces.push_back(fit.adapted);
    else if (fit.adapted->IsInterface()) facets.adaptors.push_back(fit.kind);
    else facets.adaptors.insert(facets.adaptors.begin(), fit.kind);
  }
  // The reference outlasts growth of the map, but not RegisterAdaptor, which clears it.
  return _facets[&type] = std::move(facets);
}

}  // namespace Engine::Hot
