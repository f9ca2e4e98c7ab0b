using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Models;

/// <summary>A vertex for <see cref="GltfSceneBuilder"/>, in glTF's coordinate system.</summary>
/// <param name="Normal">May have any length. If it is zero, the triangle's normal is used.</param>
public readonly record struct GltfVertex(Vector3 Position, Vector3 Normal, Vector2 Uv);

/// <summary>A material for <see cref="GltfSceneBuilder"/>. It gets the name of its picture.</summary>
public sealed record GltfSurface(Color BaseColor, Color Emissive, GltfPicture? Picture = null);

/// <summary>A texture for <see cref="GltfSceneBuilder"/>. It is embedded only once, even if several surfaces use it.</summary>
public sealed record GltfPicture(string Name, byte[] Png);
