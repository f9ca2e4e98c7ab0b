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

    private readonly List<Entry> entries = [];

    private readonly record struct Entry(Solid Other, Vector3 Normal, float Pressure, Vector3 Friction);

    /// <summary>Starts each contact with the pressure and friction that the same contact had one step ago.</summary>
    /// <param name="slot">Which of the ball's <see cref="Ball.PressureRanges"/> lies in this memory.</param>
    public void Recall(Span<BallContact> contacts, int slot)
    {
        foreach (ref var contact in contacts)
        {
            var (from, to) = contact.Ball.PressureRanges[slot];
            for (var i = from; i < to; i++)
            {
                var entry = entries[i];
                if (entry.Other != contact.Other || Vector3.Dot(entry.Normal, contact.Normal) < SameSide) continue;
                ContactSolver.WarmStart(ref contact, entry.Pressure, entry.Friction);
                break;
            }
        }
    }

    /// <summary>Stores the pressure and friction of each contact for the next step.</summary>
    /// <param name="contacts">All contacts of a ball have to follow one another.</param>
    public void Keep(ReadOnlySpan<BallContact> contacts, List<Ball> balls, int slot)
    {
        entries.Clear();
        foreach (var ball in balls) ball.PressureRanges[slot] = default;
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Pressure == 0) continue;
            ref var range = ref contact.Ball.PressureRanges[slot];
            var isEmpty = range.To == 0;
            if (isEmpty) range.From = entries.Count;
            entries.Add(new Entry(contact.Other, contact.Normal, contact.Pressure, contact.Friction));
            range.To = entries.Count;
        }
    }
}
