using System.Collections;

namespace Rollendra.Engine.Graphics;

/// <summary>A rectangle of a shadow map, in texels. Right and top are exclusive.</summary>
internal readonly record struct MapArea(int Left, int Bottom, int Right, int Top)
{
    public bool IsEmpty => Right <= Left || Top <= Bottom;

    public int Texels => (Right - Left) * (Top - Bottom);

    public MapArea With(MapArea other) =>
        new(Math.Min(Left, other.Left), Math.Min(Bottom, other.Bottom), Math.Max(Right, other.Right), Math.Max(Top, other.Top));
}

/// <summary>
/// The areas of a shadow map that need an update. Areas close to each other are merged. Those far apart aren't, because two cogs in
/// opposite corners would cause an update of the whole map.
/// </summary>
internal sealed class MapAreas : IEnumerable<MapArea>
{
    private const int MaxCount = 16;

    /// <summary>
    /// Two areas are merged if that adds at most this many unchanged texels, because updating them costs less than another call.
    /// </summary>
    private const int MaxWastedTexels = 128 * 128;

    private readonly List<MapArea> areas = [];

    public int Count => areas.Count;

    public void Clear() => areas.Clear();

    public void Add(MapArea area)
    {
        if (area.IsEmpty) return;
        for (var i = 0; i < areas.Count; i++)
        {
            var both = areas[i].With(area);
            var isFarApart = both.Texels > areas[i].Texels + area.Texels + MaxWastedTexels;
            if (isFarApart && areas.Count < MaxCount) continue;
            areas[i] = both;
            return;
        }

        areas.Add(area);
    }

    public void Add(MapAreas others)
    {
        foreach (var area in others.areas) Add(area);
    }

    public List<MapArea>.Enumerator GetEnumerator() => areas.GetEnumerator();
    IEnumerator<MapArea> IEnumerable<MapArea>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
