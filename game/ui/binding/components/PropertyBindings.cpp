/*
 * Copies view model properties into widgets, into the active state of child objects and into
 * animator parameters. A concrete binding names its destination through Target(); the shared
 * Connect attaches both end points, starts the watcher and makes the first copy, and later
 * notifications run SyncFromSource. The children and animator bindings expose their destination as
 * a property of their own, so the same end points and type checks serve them.
 * TwoWayPropertyBinding adds the path back from the widget, with a flag that keeps one direction
 * from setting off the other.
 */
#include "game/ui/binding/components/PropertyBindings.h"

#include "engine/graphics/Animator.h"
#include "game/ui/widgets/ActivityStateHandler.h"

using engine::Animator;

ENGINE_MEMBERS(AbstractPropertyBinding, AbstractMemberBinding) {
    members.Field("viewModelPropertyName", &AbstractPropertyBinding::viewModelPropertyName);
    members.Field("viewAdapterId", &AbstractPropertyBinding::viewAdapterId);
    members.Field("viewAdapterOptions", &AbstractPropertyBinding::viewAdapterOptions);
}

ENGINE_MEMBERS(OneWayPropertyBinding, AbstractPropertyBinding) {
    members.Field("viewPropertyName", &OneWayPropertyBinding::viewPropertyName);
}

ENGINE_MEMBERS(TwoWayPropertyBinding, OneWayPropertyBinding) {
    members.Field("viewEventName", &TwoWayPropertyBinding::viewEventName);
    members.Field("viewModelAdapterId", &TwoWayPropertyBinding::viewModelAdapterId);
    members.Field("viewModelAdapterOptions", &TwoWayPropertyBinding::viewModelAdapterOptions);
    members.Field("exceptionPropertyName", &TwoWayPropertyBinding::exceptionPropertyName);
    members.Field("exceptionAdapterTypeName", &TwoWayPropertyBinding::exceptionAdapterTypeName);
    members.Field("exceptionAdapterOptions", &TwoWayPropertyBinding::exceptionAdapterOptions);
}

ENGINE_MEMBERS(ToggleActiveBinding, AbstractPropertyBinding) {
    // Target() finds this property by its name, so the two texts must stay equal.
    members.Property("ChildrenActive", &ToggleActiveBinding::ChildrenActive,
                     &ToggleActiveBinding::SetChildrenActive);
}

ENGINE_MEMBERS(AnimatorParameterTrigger, ViewModelBase) {
    // Has no setter, so a binding can read it but RequireAssignable rejects it as a target.
    // Announce notifies under the same name.
    members.Property("TriggerSetOrReset", &AnimatorParameterTrigger::TriggerSetOrReset);
}

ENGINE_MEMBERS(AnimatorParameterBinding, AbstractPropertyBinding) {
    using Self = AnimatorParameterBinding;
    members.Field("animatorParameterName", &Self::animatorParameterName);
    members.Field("animatorParameterType", &Self::animatorParameterType);
    // Named like the values of ParameterType.
    members.Property("Float", &Self::FloatParameter, &Self::SetFloatParameter);
    members.Property("Int", &Self::IntParameter, &Self::SetIntParameter);
    members.Property("Bool", &Self::BoolParameter, &Self::SetBoolParameter);
    // Shares its getter with "Bool". A copy into the animator uses the setter alone, and there the
    // two differ.
    members.Property("Trigger", &Self::BoolParameter, &Self::SetTriggerParameter);
}

void AbstractPropertyBinding::CheckFields() const {
    // Target() is evaluated here as well, so a destination that is unset or not on this object
    // also fails the check.
    RequireAssignable(viewModelPropertyName.Require("viewModelPropertyName"),
                      ConversionOf(viewAdapterId, viewAdapterOptions), Target().property);
}

void AbstractPropertyBinding::Connect() {
    engine::Object* viewModel = FindViewModel(*viewModelPropertyName.type);
    if (!viewModel) return;
    const ViewProperty target = Target();
    source.Attach(*viewModel, *viewModelPropertyName.member);
    // Target() is const and may return *this, so the owner arrives as const although the end point
    // has to write to it.
    view.Attach(const_cast<engine::Component&>(target.owner), target.property,
                ConversionOf(viewAdapterId, viewAdapterOptions));
    watcher.Start(*viewModel, *viewModelPropertyName.member,
                  {this, &AbstractPropertyBinding::SyncFromSource});
    // The first copy. Without it the destination would keep its old value until the next
    // notification. The call is virtual, so a two-way binding runs its own version.
    SyncFromSource();
}

void AbstractPropertyBinding::SyncFromSource() {
    // The value lies in the buffer of `source` until the next GetValue, so it is written at once.
    // The view's adapter is applied inside SetValue.
    view.SetValue(source.GetValue());
}

// --- One and two ways

AbstractPropertyBinding::ViewProperty OneWayPropertyBinding::Target() const {
    const engine::PropertyMember& property = viewPropertyName.Require("viewPropertyName");
    return {FindView(*viewPropertyName.type), property};
}

bool OneWayPropertyBinding::ConnectsWhileHidden() const {
    // A binding that has hidden its own object must be able to show it for the next view model.
    return viewPropertyName.type == &ActivityStateHandler::Class() ||
           AbstractPropertyBinding::ConnectsWhileHidden();
}

void TwoWayPropertyBinding::CheckFields() const {
    OneWayPropertyBinding::CheckFields();
    EventWatcher::RequireWatchable(viewEventName.Require("viewEventName"));
    FindView(*viewEventName.type);
    // Checks the way back, with the roles swapped: the widget's property is the source, and the
    // view model's property must have a setter.
    RequireAssignable(*viewPropertyName.member, {viewModelAdapterId.adapter, viewModelAdapterOptions.get()},
                      *viewModelPropertyName.member);
    if (exceptionPropertyName)
        RequireErrorProperty(*exceptionPropertyName.member,
                             {exceptionAdapterTypeName.adapter, exceptionAdapterOptions.get()});
}

void TwoWayPropertyBinding::Connect() {
    engine::Object* viewModel = FindViewModel(*viewModelPropertyName.type);
    if (!viewModel) return;
    sink.Attach(*viewModel, *viewModelPropertyName.member,
                {viewModelAdapterId.adapter, viewModelAdapterOptions.get()});
    // The error text may belong to another view model than the value, so its owner is looked up
    // separately. An end point that was never attached ignores SetValue, which makes the error
    // property optional.
    if (engine::Object* owner = exceptionPropertyName ? FindViewModel(*exceptionPropertyName.type) : nullptr)
        exception.Attach(*owner, *exceptionPropertyName.member,
                         {exceptionAdapterTypeName.adapter, exceptionAdapterOptions.get()});
    viewWatcher.Start(FindView(*viewEventName.type), *viewEventName.member,
                      {this, &TwoWayPropertyBinding::SyncFromView});
    // Comes last, because its first copy already runs the SyncFromSource below, which clears the
    // error text through `exception`. A widget event that this copy raises meanwhile reaches
    // SyncFromView and is dropped there.
    OneWayPropertyBinding::Connect();
}

void TwoWayPropertyBinding::Disconnect() {
    OneWayPropertyBinding::Disconnect();
    viewWatcher.Stop();
}

void TwoWayPropertyBinding::SyncFromSource() {
    // The widget's change event must not write a rounded or clamped value back.
    isWritingView = true;
    Guard("SyncFromSource", [&] { OneWayPropertyBinding::SyncFromSource(); });
    isWritingView = false;
    exception.SetValue(BoundValue::Of(std::string()));
}

void TwoWayPropertyBinding::SyncFromView() {
    // For example, the view model holds 0.126 and the widget rounds it to 0.13 and fires its
    // event. Without this return, 0.13 would replace 0.126 in the view model.
    if (isWritingView) return;
    sink.SetValue(view.GetValue());
    // Reached only when the write has returned, so a write that throws doesn't clear the text
    // here.
    exception.SetValue(BoundValue::Of(std::string()));
}

// --- Children

AbstractPropertyBinding::ViewProperty ToggleActiveBinding::Target() const {
    // Looked up once, on the first call, and shared by all instances, since the property belongs
    // to the class. Writing to it runs SetChildrenActive on this component.
    static const engine::PropertyMember& property = *Class().Property("ChildrenActive");
    return {*this, property};
}

void ToggleActiveBinding::SetChildrenActive(bool active) {
    childrenActive = active;
    // The count is read again in each round, so the loop stays in range if activating a child
    // changes the number of children. Children added later are not touched until the next call.
    for (std::size_t i = 0; i < GetObject().ChildCount(); ++i)
        GetObject().Children()[i]->SetActive(active);
}

// --- Animator parameters

void AnimatorParameterTrigger::Announce(bool set) {
    isSet = set;
    OnPropertyChanged("TriggerSetOrReset");  // every time: the animator consumes triggers
}

AbstractPropertyBinding::ViewProperty AnimatorParameterBinding::Target() const {
    // Called for its check alone: the accessors below use the Animator on this object without
    // testing for null.
    FindView(Animator::Class());
    // The name of the enum value is the name of the property: ParameterType::Int selects "Int", so
    // CheckFields compares the source with the type int.
    const engine::PropertyMember* property = Class().Property(engine::NameOf(animatorParameterType));
    if (!property) throw engine::Error("there is no such type of animator parameters");
    return {*this, *property};
}

float AnimatorParameterBinding::FloatParameter() const {
    return GetObject().Get<Animator>()->GetFloat(animatorParameterName);
}
void AnimatorParameterBinding::SetFloatParameter(float value) {
    GetObject().Get<Animator>()->SetFloat(animatorParameterName, value);
}
int AnimatorParameterBinding::IntParameter() const {
    return GetObject().Get<Animator>()->GetInt(animatorParameterName);
}
void AnimatorParameterBinding::SetIntParameter(int value) {
    GetObject().Get<Animator>()->SetInt(animatorParameterName, value);
}
bool AnimatorParameterBinding::BoolParameter() const {
    return GetObject().Get<Animator>()->GetBool(animatorParameterName);
}
void AnimatorParameterBinding::SetBoolParameter(bool value) {
    GetObject().Get<Animator>()->SetBool(animatorParameterName, value);
}
void AnimatorParameterBinding::SetTriggerParameter(bool set) {
    Animator& animator = *GetObject().Get<Animator>();
    // The flag chooses an action. With an AnimatorParameterTrigger as the source, Set() ends in
    // SetTrigger and Reset() in ResetTrigger.
    set ? animator.SetTrigger(animatorParameterName) : animator.ResetTrigger(animatorParameterName);
}
