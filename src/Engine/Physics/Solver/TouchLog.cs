using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Collects the contacts of a step and tells both partners of each pair once.</summary>
internal sealed class TouchLog
{
    /// <summary>A ball that rests on the ground without pressing may be this far above it.</summary>
    private const float TouchingGap = 0.001f;

    private const float MinPartingSpeed = 0.01f;

    /// <summary>Made ahead, so that the first pile-up of a race allocates nothing.</summary>
    private const int InitialCapacity = 256;

    private readonly Dictionary<(int, int), Touch> touchesByPair = new(InitialCapacity);
    private readonly List<Touch> touches = new(InitialCapacity);
    private readonly Stack<Touch> spare = new(Enumerable.Range(0, InitialCapacity).Select(_ => new Touch()));

    public void Record(ReadOnlySpan<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            var onlyComesNear = contact.Pressure == 0 && (contact.Gap > TouchingGap || IsParting(contact));
            if (onlyComesNear) continue;

            contact.Ball.Touching = true;
            if (contact.OtherBall != null) contact.OtherBall.Touching = true;
            Record(contact.Ball.Solid, contact.Other, contact.Ball.Position + contact.Offset, contact.Normal, contact.ApproachVelocity);
        }
    }

    private static bool IsParting(in BallContact contact) => Vector3.Dot(contact.ApproachVelocity, contact.Normal) < -MinPartingSpeed;

    /// <param name="normal">Towards the first solid.</param>
    /// <param name="velocity">The second solid's velocity relative to the first, before anything was solved.</param>
    public void Record(Solid first, Solid second, Vector3 position, Vector3 normal, Vector3 velocity) =>
        GetOrAdd(first, second).Add(position, normal, velocity);

    private Touch GetOrAdd(Solid first, Solid second)
    {
        if (touchesByPair.TryGetValue((first.Id, second.Id), out var touch)) return touch;

        if (!spare.TryPop(out touch)) touch = new Touch();
        touch.First = first;
        touch.Second = second;
        touch.Seen = touch.Reported = false;
        touchesByPair.Add((first.Id, second.Id), touch);
        touches.Add(touch);
        return touch;
    }

    /// <summary>
    /// Tells the components about each contact that began, went on or ended in this step. Handlers may remove solids or start the next
    /// contact, so the list is walked by index and each partner checked again.
    /// </summary>
    public void SendMessages()
    {
        for (var i = 0; i < touches.Count; i++)
        {
            var touch = touches[i];
            if (!touch.Seen && touch.IsAsleep) touch.Seen = true;
            var phase = ContactPhase.Exit;
            if (touch.Seen) phase = touch.Reported ? ContactPhase.Stay : ContactPhase.Enter;
            Messages.SendCollision(touch, phase);
            touch.Reported = true;
        }

        for (var i = touches.Count - 1; i >= 0; i--)
        {
            var touch = touches[i];
            if (touch.Seen && Messages.CanStillTouch(touch.First, touch.Second))
            {
                touch.Seen = false;
                continue;
            }

            touchesByPair.Remove((touch.First.Id, touch.Second.Id));
            touches.RemoveAt(i);

            // A spare object may lie unused for the rest of the run, and would keep the level of its solids in memory.
            touch.First = touch.Second = null!;
            spare.Push(touch);
        }
    }
}
