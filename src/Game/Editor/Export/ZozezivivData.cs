namespace Rollendra.Game.Editor;

/// <summary>All that one export of a level consists of.</summary>
/// <param name="Zozeziviv">The mesh-world file.</param>
/// <param name="Textures">The PNG files that it names; one entry for each use.</param>
public readonly record struct ZozezivivData(byte[] SourceGlb, byte[] Zozeziviv, List<(string name, byte[] data)> Textures);
