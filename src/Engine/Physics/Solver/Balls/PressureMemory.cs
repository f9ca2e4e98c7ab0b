using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Caches the contact impulses of one substep, to start a later one with them (warm starting). Otherwise, the solver would need many
/// iterations to pass the weight of a heap down from ball to ball.
/// </summary>
/// <param name="memoryIndex">Index of this memory in <see cref="Ball.PressureRanges"/>, which has one range for each memory.</param>
internal sealed class PressureMemory(int memoryIndex)
{
    /// <summary>Cosine of the angle between two normals below which they belong to the same contact.</summary>
    private const float SameNormalCosine = 0.999f;

    private readonly List<Entry> entries = [];

    private readonly record struct Entry(Solid Other, Vector3 Normal, float Pressure, Vector3 Friction);

    /// <summary>Applies the cached impulses to the contacts that still exist.</summary>
    public void WarmStart(Span<BallContact> contacts)
    {
        foreach (ref var contact in contacts)
        {
            var (from, to) = contact.Ball.PressureRanges[memoryIndex];
            for (var i = from; i < to; i++)
            {
                var entry = entries[i];
                if (entry.Other != contact.Other || Vector3.Dot(entry.Normal, contact.Normal) < SameNormalCosine) continue;
                ContactSolver.WarmStart(ref contact, entry.Pressure, entry.Friction);
                break;
            }
        }
    }

    /// <summary>Replaces the cached impulses by those of the given contacts.</summary>
    /// <param name="contacts">Must be grouped by ball.</param>
    public void Store(ReadOnlySpan<BallContact> contacts, List<Ball> balls)
    {
        entries.Clear();
        foreach (var ball in balls) ball.PressureRanges[memoryIndex] = default;
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Pressure == 0) continue;

            // The end of the range was reset to 0 above, and the first entry sets it to at least 1.
            ref var range = ref contact.Ball.PressureRanges[memoryIndex];
            var isFirstEntry = range.To == 0;
            if (isFirstEntry) range.From = entries.Count;
            entries.Add(new Entry(contact.Other, contact.Normal, contact.Pressure, contact.Friction));
            range.To = entries.Count;
        }
    }
}
