/*
 * Keeps the list of touches that game code reads during a frame. SDL's finger events enter through
 * `Handle`, which converts their position to pixels, looks up the touch id of the finger and
 * passes both on to `Begin`, `Move` or `End`; callers without SDL events can use these three
 * directly. `EndFrame` has to run after the frame's readers, because it drops ended touches and
 * resets the others.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using SDL;

namespace Rollendra.Engine.Input;

/// <summary>The touches in this frame. A touch that has ended is still listed until the end of the frame.</summary>
public static class Touches
{
    private static readonly List<Touch> all = [];
    /// <summary>
    /// Fingers that are down, with their touch ids. An entry goes as soon as its finger lifts,
    /// while the touch stays in `all` until `EndFrame`.
    /// </summary>
    private static readonly List<(SDL_FingerID Finger, int Id)> fingers = [];

    public static IReadOnlyList<Touch> All => all;

    /// <summary>Returns the new touch's id.</summary>
    public static int Begin(Vector2 position)
    {
        // An ended touch blocks its id until `EndFrame`. If 0 has ended and 1 is held, a new touch
        // gets 2.
        var id = 0;
        while (all.Exists(touch => touch.Id == id)) id++;
        all.Add(new Touch(id, position, Vector2.Zero, TouchPhase.Began));
        return id;
    }

    public static void Move(int id, Vector2 position)
    {
        var index = all.FindIndex(touch => touch.Id == id);
        if (index < 0 || all[index].Phase == TouchPhase.Ended) return;
        var old = all[index];
        // Several moves in a frame add up: from x = 10 to 14 and then 20, the delta is 4 + 20 - 14
        // = 10. A new touch stays `Began`, or readers would miss its start.
        all[index] = old with
        {
            Position = position,
            Delta = old.Delta + position - old.Position,
            Phase = old.Phase == TouchPhase.Began ? TouchPhase.Began : TouchPhase.Moved,
        };
    }

    public static void End(int id)
    {
        var index = all.FindIndex(touch => touch.Id == id);
        if (index >= 0) all[index] = all[index] with { Phase = TouchPhase.Ended };
    }

    internal static void Handle(in SDL_TouchFingerEvent e)
    {
        var finger = e.fingerID;
        // SDL's coordinates go from 0 to 1 and start at the top, so y is flipped: 0.25 becomes 750
        // on a screen 1000 pixels high.
        var position = new Vector2(e.x * Screen.Width, (1 - e.y) * Screen.Height);
        var index = fingers.FindIndex(known => known.Finger == finger);
        switch (e.type)
        {
            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                fingers.Add((finger, Begin(position)));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION when index >= 0:
                Move(fingers[index].Id, position);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP or SDL_EventType.SDL_EVENT_FINGER_CANCELED when index >= 0:
                End(fingers[index].Id);
                fingers.RemoveAt(index);
                break;
        }
    }

    internal static void EndFrame()
    {
        // Runs backwards, so that removing a touch doesn't shift those still to be visited.
        for (var i = all.Count - 1; i >= 0; i--)
        {
            if (all[i].Phase == TouchPhase.Ended) all.RemoveAt(i);
            else all[i] = all[i] with { Delta = Vector2.Zero, Phase = TouchPhase.Still };
        }
    }

    internal static void Clear()
    {
        all.Clear();
        fingers.Clear();
    }
}
