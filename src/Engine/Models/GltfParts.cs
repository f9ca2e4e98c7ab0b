using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Models;

/// <summary>A vertex of a mesh to write, in glTF's own coordinate system.</summary>
/// <param name="Normal">May have any length. If it is zero, the triangle's normal is used.</param>
public readonly record struct GltfVertex(Vector3 Position, Vector3 Normal, Vector2 Uv);

/// <summary>The look of a mesh to write. Its material gets the picture's name.</summary>
public sealed record GltfSurface(Color BaseColor, Color Emissive, GltfPicture? Picture = null);

/// <summary>A picture that is embedded once, however many surfaces show it.</summary>
public sealed record GltfPicture(string Name, byte[] Png);
