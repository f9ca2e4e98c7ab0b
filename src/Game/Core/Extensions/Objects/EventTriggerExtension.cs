/*
 * Gives each kind of UI event its own method for adding a callback. Each method only chooses the
 * UiEventKind and hands the callback to Trigger in GameObjectExtensions, which appends a new entry
 * to the trigger. Adding the same callback twice therefore creates two entries.
 */
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Adds event handlers to a UI element, with one method for each kind of event.</summary>
public static class EventTriggerExtension
{
    public static void PointerEnter(this EventTrigger trigger, Action<UiEvent> callback) =>
        trigger.Trigger(UiEventKind.PointerEnter, callback);
    public static void PointerExit(this EventTrigger trigger, Action<UiEvent> callback) =>
        trigger.Trigger(UiEventKind.PointerExit, callback);
    /// <summary>
    /// Down for an event trigger forwards to this method, as Up does to PointerUp, so a change here
    /// affects both names.
    /// </summary>
    public static void PointerDown(this EventTrigger trigger, Action<UiEvent> callback) =>
        trigger.Trigger(UiEventKind.PointerDown, callback);
    public static void PointerUp(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.PointerUp, callback);
    /// <summary>
    /// Adds the same entry as Click for an event trigger, which calls Trigger directly instead of
    /// going through this method.
    /// </summary>
    public static void PointerClick(this EventTrigger trigger, Action<UiEvent> callback) =>
        trigger.Trigger(UiEventKind.PointerClick, callback);
    public static void Drag(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Drag, callback);
    public static void Drop(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Drop, callback);
    public static void Scroll(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Scroll, callback);
    public static void UpdateSelected(this EventTrigger trigger, Action<UiEvent> callback) =>
        trigger.Trigger(UiEventKind.UpdateSelected, callback);
    public static void Select(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Select, callback);
    public static void Deselect(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Deselect, callback);
    public static void Move(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Move, callback);
    public static void InitializePotentialDrag(this EventTrigger trigger, Action<UiEvent> callback) =>
        trigger.Trigger(UiEventKind.InitializePotentialDrag, callback);
    public static void BeginDrag(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.BeginDrag, callback);
    public static void EndDrag(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.EndDrag, callback);
    /// <summary>
    /// Only registers the callback. Submit for a SceneObject is the opposite side: it calls the
    /// submit handlers at once.
    /// </summary>
    public static void Submit(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Submit, callback);
    /// <summary>
    /// Like the other methods, returns nothing, so a caller that wants to take the callback out
    /// again has to find its entry in Entries.
    /// </summary>
    public static void Cancel(this EventTrigger trigger, Action<UiEvent> callback) => trigger.Trigger(UiEventKind.Cancel, callback);
}
