/*
 * Covers both sides of UI events: the methods for a SceneObject call its handlers immediately, and
 * those for an EventTrigger add a callback for later. Click, Down and Up exist on both sides, so
 * the type of the receiver decides which is meant.
 */
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Calls the object's event handlers with an empty pointer event. The event doesn't bubble up to its parents.</summary>
    public static void Exectute<T>(this SceneObject gameObject, Action<T, PointerEvent> pointer) where T : class
    {
        // Created once outside the lambda, so that all handlers reached by this call get the same
        // event.
        var pointerEvent = new PointerEvent();
        // T selects the handler interface, and the lambda passes the event to the method that the
        // caller chose.
        EventSystem.Execute<T>(gameObject, handler => pointer(handler, pointerEvent));
    }

    public static void Submit(this SceneObject gameObject) =>
        gameObject.Exectute<ISubmitHandler>((handler, pointerEvent) => handler.OnSubmit(pointerEvent));

    /// <summary>
    /// Calls only the click handlers. Code that also reacts to pressing and releasing needs Down
    /// and Up as well.
    /// </summary>
    public static void Click(this SceneObject gameObject) =>
        gameObject.Exectute<IPointerClickHandler>((handler, pointerEvent) => handler.OnPointerClick(pointerEvent));

    public static void Down(this SceneObject gameObject) =>
        gameObject.Exectute<IPointerDownHandler>((handler, pointerEvent) => handler.OnPointerDown(pointerEvent));

    public static void Up(this SceneObject gameObject) =>
        gameObject.Exectute<IPointerUpHandler>((handler, pointerEvent) => handler.OnPointerUp(pointerEvent));

    /// <summary>Adds a callback for one kind of event. Existing callbacks are kept.</summary>
    public static void Trigger(this EventTrigger eventTrigger, UiEventKind type, Action<UiEvent> callback) =>
        eventTrigger.Entries.Add(new EventTrigger.Entry(type) { Callbacks = { callback } });

    public static void Click(this EventTrigger eventTrigger, Action<UiEvent> callback) =>
        eventTrigger.Trigger(UiEventKind.PointerClick, callback);

    /// <summary>
    /// Gives the same entry as Trigger with UiEventKind.PointerDown, by way of PointerDown.
    /// </summary>
    public static void Down(this EventTrigger eventTrigger, Action<UiEvent> callback) => eventTrigger.PointerDown(callback);

    public static void Up(this EventTrigger eventTrigger, Action<UiEvent> callback) => eventTrigger.PointerUp(callback);
}
