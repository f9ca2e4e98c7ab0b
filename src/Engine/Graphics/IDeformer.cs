using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Bends a mesh anew in every step.</summary>
public interface IDeformer
{
    /// <param name="vertices">To be moved in place, in the mesh's own space. Each step starts from the mesh's original shape.</param>
    void Deform(Vector3[] vertices);
}
