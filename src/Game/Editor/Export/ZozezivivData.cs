namespace Rollendra.Game.Editor;

/// <summary>The files of an exported level.</summary>
/// <param name="Zozeziviv">The level as a mesh-world file.</param>
/// <param name="Textures">The PNG files that the mesh-world file refers to. Contains duplicates if several meshes use a texture.</param>
public readonly record struct ZozezivivData(byte[] SourceGlb, byte[] Zozeziviv, List<(string name, byte[] data)> Textures);
