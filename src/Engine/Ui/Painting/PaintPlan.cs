using System.Runtime.InteropServices;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Decides which parts of a canvas are painted in each frame, and which are cached as pictures because nothing in them has changed for a
/// while. Without a graphics card, this saves most of the work.
/// </summary>
internal sealed class PaintPlan : IDisposable
{
    /// <summary>
    /// In frames. Elements that have come to rest are only cached at this interval, so that those which stop shortly after each other are
    /// cached together.
    /// </summary>
    private const int Beat = 10;

    /// <summary>In frames. How long a part must consist of the same elements before making its picture is worth the effort.</summary>
    private const int Settling = 8;

    private readonly List<Part> parts = [];
    private readonly List<Part> before = [];
    private readonly List<int> hot = [];
    private long nextPlan;

    /// <summary>Consecutive steps that are cached as one picture.</summary>
    public sealed class Part(int first, int end, int identity, long since)
    {
        public int First = first;
        public int End = end;
        public readonly int Identity = identity;
        public readonly long Since = since;
        public SKImage? Picture;

        /// <summary>What the picture covers, in pixels.</summary>
        public SKRectI Area;
    }

    public bool IsDue(long frame) => frame >= nextPlan;

    /// <summary>The part that begins at a step and is to be shown as a picture in this frame.</summary>
    public Part? At(int step, long frame)
    {
        foreach (var part in parts)
            if (part.First == step) return frame - part.Since >= Settling ? part : null;
        return null;
    }

    public void Make(List<PaintList.Step> steps, long frame)
    {
        var lastBeat = frame / Beat * Beat;
        CountHot(CollectionsMarshal.AsSpan(steps), lastBeat);
        nextPlan = hot[^1] > 0 ? lastBeat + Beat : long.MaxValue;
        before.AddRange(parts);
        parts.Clear();
        Divide(steps, 0, steps.Count, frame);
        foreach (var old in before) old.Picture?.Dispose();
        before.Clear();
    }

    private void CountHot(ReadOnlySpan<PaintList.Step> steps, long frame)
    {
        hot.Clear();
        var count = 0;
        foreach (var step in steps)
        {
            hot.Add(count);
            if (step.Item is IPainted painted && painted.Trace.RestsFrom > frame) count++;
        }

        hot.Add(count);
    }

    private void Divide(List<PaintList.Step> steps, int first, int end, long frame)
    {
        var start = first;
        for (var i = first; i < end;)
        {
            var next = steps[i].End > 0 ? steps[i].End + 1 : i + 1;
            if (hot[next] != hot[i])
            {
                Keep(steps, start, i, frame);
                if (steps[i].End > 0) Divide(steps, i + 1, steps[i].End, frame);
                start = next;
            }

            i = next;
        }

        Keep(steps, start, end, frame);
    }

    private void Keep(List<PaintList.Step> steps, int first, int end, long frame)
    {
        if (end - first < 3) return;
        var hash = new HashCode();
        for (var i = first; i < end; i++) hash.Add(steps[i].Item);
        var identity = hash.ToHashCode();

        var known = FindBefore(identity, end - first);
        if (known < 0)
        {
            parts.Add(new Part(first, end, identity, frame));
            return;
        }

        var kept = before[known];
        before.RemoveAt(known);
        kept.First = first;
        kept.End = end;
        parts.Add(kept);
    }

    private int FindBefore(int identity, int length)
    {
        for (var i = 0; i < before.Count; i++)
            if (before[i].Identity == identity && before[i].End - before[i].First == length) return i;
        return -1;
    }

    public void Dispose()
    {
        foreach (var part in parts) part.Picture?.Dispose();
        parts.Clear();
    }
}
