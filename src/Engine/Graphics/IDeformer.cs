using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Bends a mesh anew in every step.</summary>
public interface IDeformer
{
    /// <param name="vertices">In the mesh's own space; change them in this array. Each step starts from the mesh's original shape.</param>
    void Deform(Vector3[] vertices);
}
