using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Bends a mesh anew in every step.</summary>
public interface IDeformer
{
    /// <param name="vertices">As the mesh was made, in its own space.</param>
    void Deform(Vector3[] vertices);
}
