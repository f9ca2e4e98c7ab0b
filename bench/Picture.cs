using Rollendra.Engine.Graphics;

namespace Rollendra.Bench;

/// <summary>Counts a picture's colours, which tells whether it shows the game or just an empty window.</summary>
internal static class Picture
{
    public static int CountColours(string file)
    {
        var picture = Texture2D.FromImage(File.ReadAllBytes(file)) ?? throw new InvalidDataException($"{file} is no picture.");
        var seen = new HashSet<int>();
        for (var i = 0; i < picture.Pixels.Length; i += 4)
            seen.Add(picture.Pixels[i] << 16 | picture.Pixels[i + 1] << 8 | picture.Pixels[i + 2]);
        return seen.Count;
    }
}
