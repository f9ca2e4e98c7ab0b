using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Models;

/// <summary>A corner of a mesh that is written, in glTF's own space.</summary>
/// <param name="Normal">Of any length; zero leaves it to the triangle.</param>
public readonly record struct GltfVertex(Vector3 Position, Vector3 Normal, Vector2 Uv);

/// <summary>The look of a mesh that is written. Its material gets the picture's name.</summary>
public sealed record GltfSurface(Color BaseColor, Color Emissive, GltfPicture? Picture = null);

/// <summary>A picture that is embedded once, however many surfaces show it.</summary>
public sealed record GltfPicture(string Name, byte[] Png);
