using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Collects the contacts of a step and tells both partners of each pair once.</summary>
internal sealed class TouchLog
{
    private const float Resting = 0.001f;

    /// <summary>Made ahead, so that the first pile-up of a race allocates nothing.</summary>
    private const int Room = 256;

    private readonly Dictionary<(Collider, Collider), Touch> known = new(Room);
    private readonly List<Touch> current = new(Room);
    private readonly Stack<Touch> spare = new(Enumerable.Range(0, Room).Select(_ => new Touch()));

    public void Note(ReadOnlySpan<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Pressure == 0 && (contact.Gap > Resting || IsParting(contact))) continue;

            contact.Ball.Touching = true;
            if (contact.OtherBall != null) contact.OtherBall.Touching = true;
            var point = new TouchPoint(contact.Ball.Position + contact.Offset, contact.Normal);
            Of(contact.Ball, contact.Other).Add(point, contact.Before);
        }
    }

    private static bool IsParting(in BallContact contact) => Vector3.Dot(contact.Before, contact.Normal) < -0.01f;

    /// <summary>Contacts of crates and shards, which the library solves.</summary>
    public void Note(LooseBody body)
    {
        foreach (var arbiter in body.Body.Contacts)
        {
            ref var data = ref arbiter.Handle.Data;
            var isFirst = arbiter.Body1 == body.Body;
            if ((data.UsageMask & 0xFF) == 0 || (isFirst ? arbiter.Body2 : arbiter.Body1).Tag is not Collider other) continue;
            if (other is LooseBody && other.Id < body.Id) continue;

            // The library's normal points from its first body to its second.
            var normal = isFirst ? -(Vector3)data.Contact0.Normal : (Vector3)data.Contact0.Normal;
            var place = arbiter.Body1.Data.Position + data.Contact0.RelativePosition1;
            var touch = Of(body, other);
            touch.Add(new TouchPoint(place, normal), other.VelocityBefore - body.VelocityBefore);
            if (other is Ball ball) ball.Touching = true;
        }
    }

    private Touch Of(Collider first, Collider second)
    {
        if (known.TryGetValue((first, second), out var touch)) return touch;

        if (!spare.TryPop(out touch)) touch = new Touch();
        touch.First = first;
        touch.Second = second;
        touch.Seen = touch.Reported = false;
        known.Add((first, second), touch);
        current.Add(touch);
        return touch;
    }

    /// <summary>Handlers may remove colliders or start the next contact, so the list is walked by index and each partner checked again.</summary>
    public void Deliver()
    {
        for (var i = 0; i < current.Count; i++)
        {
            var touch = current[i];
            var phase = !touch.Seen ? TouchPhase.Exit : touch.Reported ? TouchPhase.Stay : TouchPhase.Enter;
            Tell(touch, true, phase);
            Tell(touch, false, phase);
            touch.Reported = true;
        }

        for (var i = current.Count - 1; i >= 0; i--)
        {
            var touch = current[i];
            if (touch.Seen && !touch.First.Removed && !touch.Second.Removed)
            {
                touch.Seen = false;
                continue;
            }

            known.Remove((touch.First, touch.Second));
            current.RemoveAt(i);
            spare.Push(touch);
        }
    }

    private static void Tell(Touch touch, bool first, TouchPhase phase)
    {
        var receiver = first ? touch.First : touch.Second;
        if (receiver.Listens && !receiver.Removed) receiver.Tell(new ContactReport(touch, first, phase));
    }
}
