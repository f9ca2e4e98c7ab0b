using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Changes the shape of a mesh in every physics step; see <see cref="Deformable"/>.</summary>
public interface IDeformer
{
    /// <param name="vertices">The vertices in local space. Change them in place. Each step starts with the mesh's original shape.</param>
    void Deform(Vector3[] vertices);
}
