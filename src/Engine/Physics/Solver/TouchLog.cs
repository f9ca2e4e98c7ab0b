using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Collects the contacts of a step and tells both partners of each pair once.</summary>
internal sealed class TouchLog
{
    private const float Resting = 0.001f;

    /// <summary>Made ahead, so that the first pile-up of a race allocates nothing.</summary>
    private const int Room = 256;

    private readonly Dictionary<(int, int), Touch> known = new(Room);
    private readonly List<Touch> current = new(Room);
    private readonly Stack<Touch> spare = new(Enumerable.Range(0, Room).Select(_ => new Touch()));

    public void Note(ReadOnlySpan<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Pressure == 0 && (contact.Gap > Resting || IsParting(contact))) continue;

            contact.Ball.Touching = true;
            if (contact.OtherBall != null) contact.OtherBall.Touching = true;
            Note(contact.Ball.Solid, contact.Other, contact.Ball.Position + contact.Offset, contact.Normal, contact.Before);
        }
    }

    private static bool IsParting(in BallContact contact) => Vector3.Dot(contact.Before, contact.Normal) < -0.01f;

    /// <param name="normal">Towards the first solid.</param>
    /// <param name="velocity">The second solid's velocity relative to the first, before anything was solved.</param>
    public void Note(Solid first, Solid second, Vector3 place, Vector3 normal, Vector3 velocity) =>
        Of(first, second).Add(place, normal, velocity);

    private Touch Of(Solid first, Solid second)
    {
        if (known.TryGetValue((first.Id, second.Id), out var touch)) return touch;

        if (!spare.TryPop(out touch)) touch = new Touch();
        touch.First = first;
        touch.Second = second;
        touch.Seen = touch.Reported = false;
        known.Add((first.Id, second.Id), touch);
        current.Add(touch);
        return touch;
    }

    /// <summary>
    /// Handlers may remove solids or start the next contact, so the list is walked by index and each partner checked again.
    /// </summary>
    public void Deliver()
    {
        for (var i = 0; i < current.Count; i++)
        {
            var touch = current[i];
            if (!touch.Seen && touch.Sleeps) touch.Seen = true;
            var phase = !touch.Seen ? ContactPhase.Exit : touch.Reported ? ContactPhase.Stay : ContactPhase.Enter;
            Messages.Tell(touch, phase);
            touch.Reported = true;
        }

        for (var i = current.Count - 1; i >= 0; i--)
        {
            var touch = current[i];
            if (touch.Seen && Messages.Reach(touch.First, touch.Second))
            {
                touch.Seen = false;
                continue;
            }

            known.Remove((touch.First.Id, touch.Second.Id));
            current.RemoveAt(i);

            // A spare object may lie unused for the rest of the run, and would keep the level of its solids in memory.
            touch.First = touch.Second = null!;
            spare.Push(touch);
        }
    }
}
