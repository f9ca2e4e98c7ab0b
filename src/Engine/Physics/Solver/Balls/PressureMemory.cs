using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Remembers how hard each contact pressed one step ago. The solver starts with these values; otherwise it would have to pass the weight
/// of a heap down from ball to ball anew each time.
/// </summary>
internal sealed class PressureMemory
{
    /// <summary>The cosine of the angle up to which a contact counts as the same.</summary>
    private const float SameSide = 0.999f;

    private readonly List<Known> known = [];

    private readonly record struct Known(Solid Other, Vector3 Normal, float Pressure, Vector3 Friction);

    public void Recall(Span<BallContact> contacts, int slot)
    {
        foreach (ref var contact in contacts)
        {
            var (from, to) = contact.Ball.Pressed[slot];
            for (var i = from; i < to; i++)
            {
                var former = known[i];
                if (former.Other != contact.Other || Vector3.Dot(former.Normal, contact.Normal) < SameSide) continue;
                ContactSolver.Begin(ref contact, former.Pressure, former.Friction);
                break;
            }
        }
    }

    public void Keep(ReadOnlySpan<BallContact> contacts, List<Ball> balls, int slot)
    {
        known.Clear();
        foreach (var ball in balls) ball.Pressed[slot] = default;
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Pressure == 0) continue;
            ref var pressed = ref contact.Ball.Pressed[slot];
            if (pressed.To == 0) pressed.From = known.Count;
            known.Add(new Known(contact.Other, contact.Normal, contact.Pressure, contact.Friction));
            pressed.To = known.Count;
        }
    }
}
