using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Collects the contacts of a step and sends one collision callback per pair of solids to both of them.</summary>
internal sealed class TouchLog
{
    /// <summary>Up to this distance, a ball counts as touching even if the contact needed no impulse.</summary>
    private const float TouchingGap = 0.001f;

    /// <summary>A ball that moves away faster than this no longer touches, unless the contact needed an impulse.</summary>
    private const float MinSeparationSpeed = 0.01f;

    /// <summary>Allocated in advance, so that the first pile-up in a race causes no garbage collection.</summary>
    private const int InitialCapacity = 256;

    private readonly Dictionary<(int, int), Touch> touchesByPair = new(InitialCapacity);
    private readonly List<Touch> touches = new(InitialCapacity);
    private readonly Stack<Touch> spare = new(Enumerable.Range(0, InitialCapacity).Select(_ => new Touch()));

    public void Record(ReadOnlySpan<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            var isOnlyNear = contact.Pressure == 0 && (contact.Gap > TouchingGap || IsSeparating(contact));
            if (isOnlyNear) continue;

            contact.Ball.Touching = true;
            if (contact.OtherBall != null) contact.OtherBall.Touching = true;
            Record(contact.Ball.Solid, contact.Other, contact.Ball.Position + contact.Offset, contact.Normal, contact.ApproachVelocity);
        }
    }

    private static bool IsSeparating(in BallContact contact) => Vector3.Dot(contact.ApproachVelocity, contact.Normal) < -MinSeparationSpeed;

    /// <param name="normal">Points towards the first solid.</param>
    /// <param name="velocity">Velocity of the second solid relative to the first, before the contact was solved.</param>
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
    /// Sends the enter, stay and exit callbacks of this step. Handlers may remove solids or add contacts, so the list is iterated by index
    /// and each pair is checked again.
    /// </summary>
    public void SendMessages()
    {
        for (var i = 0; i < touches.Count; i++)
        {
            var touch = touches[i];

            // Contacts of sleeping bodies aren't recorded, but they persist.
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

            // Pooled objects must not keep the solids of an old level in memory.
            touch.First = touch.Second = null!;
            spare.Push(touch);
        }
    }
}
